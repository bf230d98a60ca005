import type { Session } from "@supabase/auth-js";
import type { Fields } from "./input";
import type { Settings } from "./settings";
import type { Fault } from "./switches/faults";
import type { RecordedCall } from "./switches/switches";

/** The member who makes a call. Without a session it is a visitor. */
export interface Caller {
  session: Pick<Session, "access_token"> | null;
}

export interface TestMember extends Caller {
  id: string;
  email: string;
  password: string;
  handle: string;
  name: string;
  /** The session as the client library stores it. */
  session: Session;
}

export interface Mail {
  kind: "signup" | "recovery";
  email: string;
  link: string;
  created_at: string;
}

/** The answer to a call, refused or not. */
export interface CallResult {
  status: number;
  body: unknown;
}

/** Thrown when a server function refuses a call. Tests can check `status` and `code`. */
export class CallRefused extends Error {
  readonly status: number;
  readonly code: unknown;

  constructor({ status, body }: CallResult) {
    const { error, message, code } = (body ?? {}) as Fields;
    super(String(error ?? message ?? `The call was answered with status ${status}.`));
    this.status = status;
    this.code = code;
  }
}

/** The local backend as tests and journeys use it; its server must run with LOCAL_BACKEND_TESTS=1. */
export function localBackendAt(origin: string) {
  async function post(path: string, body: unknown, token = "local"): Promise<CallResult> {
    const response = await fetch(origin + path, {
      method: "POST",
      headers: { "Content-Type": "application/json", apikey: "local", Authorization: `Bearer ${token}` },
      body: JSON.stringify(body),
    });
    const text = await response.text();
    return { status: response.status, body: text ? JSON.parse(text) : null };
  }

  async function resultOf<Result>(result: Promise<CallResult>): Promise<Result> {
    const { status, body } = await result;
    if (status >= 300) throw new CallRefused({ status, body });
    return body as Result;
  }

  const ask = <Result>(name: string, request: unknown) => resultOf<Result>(post(`/__local/${name}`, request));

  /** Calls a server function as this member, or as a visitor; a refusal is thrown as `CallRefused`. */
  function edge<Result = Fields>(
    caller: Caller | null,
    name: string,
    action: string | null,
    input: Fields = {},
  ): Promise<Result> {
    const body = { ...input, ...(action && { action }), client_distribution: "DIRECT", app_origin: "WEB" };
    return resultOf(post(`/functions/v1/${name}`, body, caller?.session?.access_token));
  }

  function rpc<Result = Fields>(caller: Caller | null, name: string, input: Fields = {}): Promise<Result> {
    return resultOf(post(`/rest/v1/rpc/${name}`, input, caller?.session?.access_token));
  }

  /** Accepts the current policies, as the page's form does. */
  async function acceptPolicies(member: Caller): Promise<void> {
    const answers: Fields = { p_distribution: "DIRECT", p_source: "test" };
    for (const policy of await rpc<Fields[]>(null, "get_active_registration_legal_v3", { p_distribution: "DIRECT" })) {
      const name = policy.acceptance_type === "safety_acknowledgement" ? "safety" : policy.acceptance_type;
      answers[`p_${name}_version`] = policy.version;
      answers[`p_${name}_sha256`] = policy.content_sha256;
    }
    const ticks = ["terms_accepted", "aup_accepted", "privacy_acknowledged", "hard_safety_strikes_acknowledged"];
    for (const tick of [...ticks, "distribution_terms_accepted"]) answers[`p_${tick}`] = true;
    const { accepted } = await rpc(member, "zeduzururizi_accept_legal_v3", answers);
    if (accepted !== true) throw new Error("The policies were not accepted.");
  }

  /** Signs up a new adult member who has accepted all policies. */
  async function newMember({ name = "Robin Vale", handle = freshHandle(), password = "correct horse" } = {}) {
    const policies = await rpc<Fields[]>(null, "get_active_registration_legal_v3", { p_distribution: "DIRECT" });
    const policy = (type: string) => policies.find(({ acceptance_type }) => acceptance_type === type);
    const email = `${handle}@example.com`;
    const data = {
      display_name: name,
      handle,
      country_code: "GB",
      birth_date: "1990-05-17",
      terms_version: policy("terms")?.version,
      terms_sha256: policy("terms")?.content_sha256,
      privacy_version: policy("privacy")?.version,
      privacy_sha256: policy("privacy")?.content_sha256,
    };
    const session = await resultOf<Session>(post("/auth/v1/signup", { email, password, data }));
    return { id: session.user.id, email, password, handle, name, session } satisfies TestMember;
  }

  /** Starts an RP with the library's scenario of this title and a new persona. Returns its id. */
  async function newRp(
    member: Caller,
    { persona = "Robin", scenario = "The Observatory at the End of the Road" } = {},
  ): Promise<string> {
    const scenarios = await edge<Fields[]>(member, "zeduzururizi-core", "list_public_content", {
      item_type: "scenario",
    });
    const played = await edge(member, "zeduzururizi-core", "create_persona", { persona: { name: persona } });
    const begun = await edge(member, "zeduzururizi-start-rp", null, {
      scenario_id: scenarios.find(({ title }) => title === scenario)?.id,
      persona_id: played.id,
      start_date: "2024-05-01",
      idempotency_key: crypto.randomUUID(),
    });
    return String(begun.rp_id);
  }

  /** Makes matching calls fail, wait or return something wrong. `Fault` has all the options. */
  async function fault(wanted: Fault): Promise<{ clear(): Promise<void> }> {
    const { id } = await ask<{ id: number }>("fault", { fault: wanted });
    return {
      async clear() {
        await ask("clear", { id });
      },
    };
  }

  /** Lets the next matching call do its work, but holds the answer until `release`. */
  async function hold(wanted: Omit<Fault, "hold">): Promise<{ arrived(): Promise<void>; release(): Promise<void> }> {
    const { id } = await ask<{ id: number }>("fault", { fault: { ...wanted, hold: true } });
    return {
      async arrived() {
        while ((await ask<{ count: number }>("holding", { id })).count === 0)
          await new Promise((resolve) => setTimeout(resolve, 20));
      },
      async release() {
        await ask("release", { id });
      },
    };
  }

  /** Runs any SQL statement, for states that no call leads to. */
  async function sql<Row = Fields>(query: string, values: unknown[] = []): Promise<Row[]> {
    return ask<Row[]>("sql", { query, values });
  }

  return {
    origin,
    edge,
    rpc,
    newMember,
    acceptPolicies,
    newRp,
    fault,
    hold,
    /** The mails sent to this address, oldest first. */
    mails: (email: string): Promise<Mail[]> =>
      sql<Mail>("select kind, email, link, created_at from auth.mails where email = $1 order by created_at", [
        email.toLowerCase(),
      ]),
    sql,
    /** For one member (named as in a fault), or for everyone. */
    settings: (settings: Partial<Settings>, member?: string) => ask("settings", { settings, member }),
    /** The calls received so far whose name begins like this, oldest first. */
    calls: (name = "", member?: string): Promise<RecordedCall[]> => ask<RecordedCall[]>("calls", { name, member }),
  };
}

function freshHandle(): string {
  return `t_${crypto.randomUUID().replaceAll("-", "").slice(0, 20)}`;
}
