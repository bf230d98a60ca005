/*
 * Lets the user name a lead, tick secondary characters and describe each one's role, all of which
 * is kept in the scenario's `castSetup`. Every handler builds a new value from the current record,
 * writes it and calls `show`, which draws the three parts from the record again. Choosing a lead
 * also changes the secondary characters, so that nobody is both. Only an edited role is reported
 * through `roleChanged`.
 */
import { listChanged } from "../../../kit/choose-option";
import { attributes, draw, html, type Markup } from "../../../kit/html";
import { initialOf } from "../../../kit/initial";
import { partOf } from "../../../kit/part-of";
import { redraw } from "../../../kit/redraw";
import { onEntry } from "../../shared/controls";
import type { StepTools } from "../step-page";
import "./cast-roles.css";

/** The lead, the secondary characters, and everybody's role in this story. Returns a function that shows them again. */
export function castRoles(
  root: HTMLElement,
  { now, people, page, change }: StepTools,
  roleChanged: () => void,
): () => void {
  const lead = partOf<HTMLSelectElement>(root, "#lead");
  const secondary = partOf(root, "#secondary");
  const roles = partOf(root, "#roles");

  function show(): void {
    const { castSetup } = now();
    const known = people();
    // Characters without a sheet get no option, tick box or role field. Their stored ids and roles
    // stay in the record.
    const cast = known.cast.filter(known.hasSheet);
    // A stored lead who can't be offered is shown as no lead, but drawing doesn't change the
    // record.
    const leadId = cast.includes(castSetup.leadId) ? castSetup.leadId : "";
    const option = (id: string, name: string) =>
      html`<option value="${id}" ${attributes({ selected: id === leadId })}>${name}</option>`;
    draw(lead, html`${option("", "No designated lead")}${cast.map((id) => option(id, known.label(id)))}`);
    listChanged(lead);
    const others = cast.filter((id) => id !== leadId);
    redraw(
      secondary,
      others.length > 0
        ? html`${others.map(
            (id) =>
              html`<label class="entry-tick" data-key="${id}">
                <input type="checkbox" value="${id}" ${attributes({
                  checked: castSetup.secondaryIds.includes(id),
                })}>
                ${" "}
                <bdi>${known.label(id)}</bdi>
              </label>`,
          )}`
        : html`<p class="step-hint">Choose additional cast members above to assign secondary characters.</p>`,
    );
    // The hint depends on the whole cast, not on those with a sheet: it asks for characters only
    // when the scenario has none.
    redraw(
      roles,
      known.cast.length > 0
        ? html`${cast.map((id) => roleField(id, known.label(id), castSetup.roles[id] ?? ""))}`
        : html`<p class="step-hint">Choose characters above to assign their roles in this scenario.</p>`,
    );
  }

  lead.addEventListener("change", () => {
    const { secondaryIds } = now().castSetup;
    // Both values go into one change, so no stored state has the lead among the secondary
    // characters. With lead A and secondaries B and C, choosing B stores lead B and secondary C. A
    // becomes an unticked box.
    change(
      new Map<string, unknown>([
        ["castSetup.leadId", lead.value],
        ["castSetup.secondaryIds", secondaryIds.filter((id) => id !== lead.value)],
      ]),
    );
    show();
  });
  secondary.addEventListener("change", ({ target }) => {
    const { value, checked } = target as HTMLInputElement;
    const others = now().castSetup.secondaryIds.filter((id) => id !== value);
    // The id was taken out first, so ticking can't add it twice. Ticking D with B and C stored
    // gives B, C, D.
    change(new Map([["castSetup.secondaryIds", checked ? [...others, value] : others]]));
    show();
  });
  onEntry(roles, new AbortController().signal, ({ dataset, value }) => {
    // Spreading the stored roles keeps those of everybody else, including characters who have no
    // field here.
    page.enter(new Map([["castSetup.roles", { ...now().castSetup.roles, [dataset.role ?? ""]: value }]]));
    show();
    roleChanged();
  });
  return show;
}

/**
 * The limit is 150 characters, or the length of a longer stored role: one of 180 stays whole and
 * can be edited, but can't grow.
 */
const roleField = (id: string, name: string, role: string): Markup => html`
  <label class="role-field" data-key="${id}">
    <span class="sheet-initial" aria-hidden="true">${initialOf(name)}</span>
    <span>
      <bdi>${name}</bdi>
      <input type="text" data-role="${id}" value="${role}" maxlength="${Math.max(150, role.length)}" autocomplete="off"
        placeholder="E.g. Bodyguard, rival, detective…" aria-label="${name} scenario role">
    </span>
  </label>
`;
