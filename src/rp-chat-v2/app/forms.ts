import { nothingUnsaved } from "../../infrastructure/typed-work";
import { newId } from "../../kit/ids";
import { reasonOf } from "../../kit/reason";
import type { FormValues, RpChatApp } from "./app-types";
import { updateSend } from "./composer";
import { toast } from "./toast";

/** The named fields of a form; of two with one name the later wins. */
export const valuesOf = (form: HTMLFormElement): FormValues =>
  Object.fromEntries([...new FormData(form)].map(([name, value]) => [name, String(value)]));

/** The values of forms that were saved since they were drawn. */
const savedValues = new WeakMap<HTMLFormElement, FormValues>();

/**
 * What the member changed since the form was drawn or last saved. The story may have gone on behind all the rest, which
 * therefore is neither kept nor written.
 */
export function changesIn(form: HTMLFormElement): FormValues {
  const drawn = form.cloneNode(true) as HTMLFormElement;
  drawn.reset();
  const before = savedValues.get(form) ?? valuesOf(drawn);
  return Object.fromEntries(Object.entries(valuesOf(form)).filter(([name, value]) => value !== before[name]));
}

/** One submission at a time. A failure is said, and leaves everything as it was typed. */
export async function submitOnce(app: RpChatApp, form: HTMLFormElement, work: () => Promise<void>): Promise<void> {
  if (form.dataset.saving === "true") return;
  const buttons = [...form.querySelectorAll<HTMLButtonElement>('button[type="submit"]')];
  const held = buttons.map(({ disabled }) => disabled);
  form.dataset.saving = "true";
  for (const button of buttons) button.disabled = true;
  try {
    await work();
  } catch (failure) {
    toast(app, reasonOf(failure, "This could not be saved. Please try again."));
  } finally {
    delete form.dataset.saving;
    buttons.forEach((button, at) => {
      button.disabled = held[at] === true;
    });
    updateSend(app);
  }
}

type Written = (app: RpChatApp, values: FormValues, changes: FormValues) => void;

/** What the forms of the tool screens write into the story. */
const FORMS: Readonly<Record<string, Written>> = {
  scene({ model }, _values, changes) {
    for (const field of ["title", "sceneTitle", "scenario", "location", "threads"] as const) {
      const { [field]: text } = changes;
      if (text !== undefined) model.set(field, text);
    }
  },
  date({ model }, values) {
    const before = model.phase() || "Unspecified";
    const committed = model.rp.turns.filter(({ committedVariantId }) => committedVariantId !== null);
    const phase = values.phase ?? "";
    model.set("date", { ...values, phase, manualPhase: true, manualAfterTurns: committed.length });
    const correction = {
      id: newId(),
      title: "Manual time correction",
      text: `${before} → ${phase || "Unspecified"}`,
      source: "manual" as const,
    };
    model.set("timeline", [correction, ...model.data.timeline]);
  },
  persona: ({ model }, values) => model.set("persona", { ...model.data.persona, ...values }),
  pov: changeSettings,
  ai: changeSettings,
  advanced: changeSettings,
  models: changeSettings,
  flow: changeSettings,
  // Only the offline model knows how to fail and to wait.
  lab: ({ model }, { fault, delay }) => void Object.assign(model, { fault, delay: Number(delay) }),
};

function changeSettings({ model }: RpChatApp, values: FormValues): void {
  const { settings } = model.data;
  model.set("settings", { ...settings, ...values });
  model.log("RP settings", settings, model.data.settings);
}

export async function saveToolForm(app: RpChatApp, form: HTMLFormElement): Promise<void> {
  const { model, state } = app;
  const { route } = state;
  const values = valuesOf(form);
  if (Object.hasOwn(FORMS, form.id)) FORMS[form.id]?.(app, values, changesIn(form));
  savedValues.set(form, values);
  delete model.data.formDrafts[route];
  await model.save();
  nothingUnsaved(form);
  toast(app, "Saved to your account");
}

/** Values that were typed into a tool screen and not yet saved stay with its route. */
export function keepFormDraft({ model, state }: RpChatApp, form: HTMLFormElement): void {
  model.data.formDrafts[state.route] = changesIn(form);
  model.persist();
}

export const restoreFormDraft = ({ model, state, root }: RpChatApp): void =>
  fillForm(root, model.data.formDrafts[state.route] ?? {});

export function fillForm(within: Element, values: FormValues): void {
  for (const [name, value] of Object.entries(values)) {
    for (const field of within.querySelectorAll(`[name="${CSS.escape(name)}"]`)) {
      if (field instanceof HTMLInputElement && field.type === "radio") field.checked = field.value === value;
      else if (isField(field)) field.value = value;
    }
  }
}

export type Field = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;

export const isField = (target: EventTarget | null): target is Field =>
  target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement || target instanceof HTMLSelectElement;
