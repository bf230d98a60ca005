/*
 * Shows the founder usage and cost figures for texting and lets them change the texting policy.
 * Opening loads the figures and the policy with its routes side by side, and small helpers turn
 * the untyped figures into tiles, tables and a projection line. The figures stay as loaded, while
 * `policy` is replaced by the server's reply after a successful change and then drawn again. A
 * pressed switch and a finished number field both go through `change`. A missing cost, count or
 * price appears as "unknown", a dash or "?", so it can't be mistaken for zero.
 */
import { attributes, html, type Markup } from "../../../kit/html";
import { type Fields, recordOf, recordsOf, textOf } from "../../../kit/read";
import { callTexting } from "../../client";
import type { TextingPolicy, TextingRoute } from "../../core/records";
import { switchRow } from "../controls";
import { head } from "../head";
import type { OpenScreen } from "../shell";
import { toast } from "../toast";

type Key = keyof TextingPolicy;

/**
 * The first item is both the policy field and the name of the control. `pressed` finds the switch
 * again by that name, so a new on/off setting needs just a row here.
 */
const SWITCHES: readonly (readonly [Key, string])[] = [
  ["ai_enabled", "AI generation (kill switch)"],
  ["beta_enabled", "Texting beta for testers"],
  ["benchmark_enabled", "Model benchmarks"],
];
/**
 * The first item becomes the name of the number field, which `typed` sends back to the server as
 * the policy field to change.
 */
const NUMBERS: readonly (readonly [Key, string])[] = [
  ["daily_budget_usd", "Daily test budget (USD)"],
  ["hard_turn_cap_daily", "Hard cap: AI turns per day"],
  ["sim_allowance_daily", "Simulated allowance per tester per day"],
  ["max_background_turns_cap", "Max background turns per session"],
];

/** An unknown amount is never shown as $0. */
export function money(amount: unknown): string {
  // Null, undefined and numeric strings such as "0.5" all end here. Only a real number counts as a
  // known amount.
  if (typeof amount !== "number") return "unknown";
  // Two decimals would flatten small costs: 0.00042 must read "$0.00042", not "$0.00". From 1
  // upwards two are enough, so 12.5 gives "$12.50". A known zero gives "$0.00000".
  return `$${amount.toFixed(amount < 1 ? 5 : 2)}`;
}

/**
 * Expects a fraction, not a percentage: 0.125 gives "12.5%".
 */
const percentage = (part: unknown): string => (typeof part === "number" ? `${(part * 100).toFixed(1)}%` : "—");
/**
 * `??` replaces just null and undefined, so a count of 0 still shows as "0".
 */
const textOrDash = (value: unknown): string => String(value ?? "—");

type Tile = readonly [label: string, value: string, testId: string];

const tiles = (list: readonly Tile[]): Markup =>
  html`<dl class="tx-tiles">
    ${list.map(
      ([label, value, testId]) =>
        html`<div class="tile"><dt>${label}</dt><dd data-testid="${testId}">${value}</dd></div>`,
    )}
  </dl>`;

/**
 * Counts go through `textOrDash` and rates through `percentage`. The latency has its own check so
 * that "ms" is never put after a dash.
 */
function usage(totals: Fields): Tile[] {
  const types = recordOf(totals.by_type);
  const latency = totals.avg_model_latency_ms;
  return [
    ["AI turns", textOrDash(totals.turns), "stat-turns"],
    ["Bubbles", textOrDash(totals.bubbles), "stat-bubbles"],
    ["Direct", textOrDash(types.direct), "stat-direct"],
    ["Group", textOrDash(types.group), "stat-group"],
    ["Background", textOrDash(types.background), "stat-background"],
    ["Benchmark", textOrDash(types.benchmark), "stat-benchmark"],
    ["Input tokens", textOrDash(totals.input_tokens), "stat-in"],
    ["Output tokens", textOrDash(totals.output_tokens), "stat-out"],
    ["Avg response", typeof latency === "number" ? `${latency} ms` : "—", "stat-latency"],
    ["Failure rate", percentage(totals.failure_rate), "stat-fail"],
    ["Retry rate", percentage(totals.retry_rate), "stat-retry"],
    ["Sim. allowance used", textOrDash(totals.sim_allowance_units), "stat-allowance"],
  ];
}

/**
 * The three kinds of cost stay apart and are not added up, because they differ in how certain they
 * are. The two turn counts aren't amounts, so they don't go through `money`.
 */
function costs(totals: Fields): Tile[] {
  const cost = recordOf(totals.cost);
  return [
    ["Verified", money(cost.verified_usd), "cost-verified"],
    ["Provider-reported", money(cost.provider_reported_usd), "cost-reported"],
    ["Estimated", money(cost.estimated_usd), "cost-estimated"],
    ["Unknown-cost turns", textOrDash(cost.unknown_cost_turns), "cost-unknown"],
    ["No-inference turns", textOrDash(cost.no_inference_turns), "cost-noinf"],
    ["Per successful turn", money(totals.cost_per_turn_usd), "cost-per-turn"],
    ["Per RP session", money(totals.cost_per_session_usd), "cost-per-session"],
  ];
}

function projectionText(totals: Fields): string {
  const known = recordOf(totals.projections);
  // With no projections at all, an explanation takes the place of three "unknown" amounts.
  if (Object.keys(known).length === 0) {
    return `Projections need turns with a known cost. Scripted (no-AI) turns and routes without prices stay "unknown" — never $0.`;
  }
  // The record's keys are turn counts written as strings. If just one is missing, `money` shows
  // that one as "unknown" and the others still appear.
  return `Projected: 100 turns ${money(known["100"])} · 1,000 ${money(known["1000"])} · 10,000 ${money(known["10000"])}`;
}

/**
 * The order must match the cells built in `table`, which pairs headings and values by position
 * alone.
 */
const COLUMNS = ["Turns", "Failed", "In tok", "Out tok", "Known cost", "Unknown", "Avg ms"];

/**
 * `first` heads the column of row names and also labels the region. The region can take the focus,
 * so a wide table can be scrolled with the keyboard.
 */
const table = (first: string, rows: readonly Fields[]): Markup =>
  html`<div class="tx-table" tabindex="0" role="region" aria-label="${first}">
    <table>
      <thead><tr>${[first, ...COLUMNS].map((name) => html`<th scope="col">${name}</th>`)}</tr></thead>
      <tbody>
        ${rows.map(
          (row) =>
            html`<tr>
              <th scope="row">${textOf(row.key)}</th>
              ${[
                row.turns,
                row.failed,
                row.input_tokens,
                row.output_tokens,
                money(row.cost_known_usd),
                row.cost_unknown_turns,
                row.avg_latency_ms,
              ].map((value) => html`<td>${textOrDash(value)}</td>`)}
            </tr>`,
        )}
      </tbody>
    </table>
  </div>`;

function routeLine(route: TextingRoute): string {
  // Both approvals are needed. A route with just one of them reads "not approved".
  const isApproved = route.approved && route.privacy_approved;
  // A price of 0 stays 0, and a missing one becomes "?". For example, 0.5 and null give "price 0.5
  // / ? USD per M tok".
  const price = `price ${route.input_usd_per_mtok ?? "?"} / ${route.output_usd_per_mtok ?? "?"} USD per M tok`;
  const parts = [
    route.provider,
    route.model,
    isApproved ? "approved" : "not approved",
    route.is_default && "default",
    price,
  ];
  // Drops the `false` left by a route that isn't the default, along with empty names, so no stray
  // separators appear.
  return parts.filter(Boolean).join(" · ");
}

export const dashboard: OpenScreen = async (texting) => {
  void texting.presence.leave();
  // Runs before the requests, so other roles cause no dashboard calls.
  if (texting.access.role !== "founder") throw new Error("Not available.");
  // Neither request depends on the other. If one fails, the screen doesn't open.
  const [figures, kept] = await Promise.all([
    callTexting("dashboard"),
    callTexting<{ policy: TextingPolicy; routes: TextingRoute[] }>("policy_get"),
  ]);
  const totals = recordOf(figures.totals);
  let { policy } = kept;

  // Sends one policy field and takes over the whole policy from the reply. `doneText` is given
  // that new policy, so a message can report what the server now holds instead of what was asked
  // for.
  async function change(key: Key, value: unknown, doneText: (now: TextingPolicy) => string): Promise<void> {
    try {
      // `policy` changes only once the reply has arrived. After a failure the old values remain
      // and `draw` keeps showing them.
      ({ policy } = await callTexting<{ policy: TextingPolicy }>("policy_update", { [key]: value }));
      // The member may have moved to another screen during the request, where this message would
      // be out of place.
      if (texting.isHere()) toast(doneText(policy));
      texting.draw();
    } catch (failure) {
      texting.fail(failure);
    }
  }

  return {
    draw: () => html`
      ${head({
        back: "/",
        eyebrow: "Founder only",
        title: "AI cost dashboard",
        sub: "Texting RP staging telemetry. No message text is stored here.",
      })}
      <section class="tx-section">
        <h2>Controls</h2>
        ${SWITCHES.map(([key, label]) => switchRow(key, label, policy[key] === true, `policy-${key}`))}
        ${NUMBERS.map(
          ([key, label]) =>
            html`<label class="field">
              <span>${label}</span>
              <input type="number" min="0" step="any"
                ${attributes({ name: key, value: Number(policy[key]), "data-testid": `policy-${key}` })}>
            </label>`,
        )}
      </section>
      ${tiles(usage(totals))}
      <section class="tx-section">
        <h2>Cost</h2>
        ${tiles(costs(totals))}
        <p class="muted">${projectionText(totals)}</p>
      </section>
      <section class="tx-section">
        <h2>By provider &amp; model</h2>
        ${table("Route", recordsOf(figures.by_model))}
      </section>
      <section class="tx-section"><h2>By day</h2>${table("Day", recordsOf(figures.by_day))}</section>
      <section class="tx-section">
        <h2>Approved routes</h2>
        ${kept.routes.map(
          (route) =>
            html`<div class="tile tx-item">
              <span><strong>${route.label || route.id}</strong><small>${routeLine(route)}</small></span>
            </div>`,
        )}
        <p class="muted">
          Add routes and prices with route_upsert after checking the provider’s price page and data-processing terms.
        </p>
      </section>
    `,
    pressed(_act, { name }) {
      const [key, label] = SWITCHES.find(([each]) => each === name) ?? [];
      // Anything but `true` counts as off, just as in `draw`, so a press on an unset switch turns
      // it on.
      if (key) return change(key, policy[key] !== true, (now) => `${label} ${now[key] ? "on" : "off"}`);
    },
    typed({ name, value }, isDone) {
      // Typing reports each change, but a half-typed number must not become a limit. Nothing is
      // sent until the field is done.
      if (isDone) return change(name as Key, Number(value), () => "Saved.");
    },
  };
};
