import { type Settings, usualSettings } from "../settings";
import { Faults } from "./faults";

export interface RecordedCall {
  name: string;
  /** The member's email, or null for a visitor. */
  member: string | null;
  body: unknown;
}

/** What tests have set up, and the calls that they can look at. Without tests, this changes nothing. */
export class Switches {
  readonly faults = new Faults();
  private readonly settings = new Map<string, Partial<Settings>>();
  private readonly recorded: { callers: string[]; call: RecordedCall }[] = [];

  constructor(readonly areOn: boolean) {}

  /** For one member, named as in a fault, or for everyone. */
  change(settings: Partial<Settings>, member = ""): void {
    const who = member.toLowerCase();
    this.settings.set(who, { ...this.settings.get(who), ...settings });
  }

  settingsFor(callers: string[]): Settings {
    return Object.assign(
      {},
      usualSettings,
      { mailsInTerminal: !this.areOn, sampleMembers: !this.areOn },
      ...["", ...callers].map((who) => this.settings.get(who)),
    );
  }

  record(callers: string[], call: RecordedCall): void {
    if (this.areOn) this.recorded.push({ callers, call });
  }

  calls(name: string, member = ""): RecordedCall[] {
    return this.recorded
      .filter(({ callers, call }) => call.name.startsWith(name) && (!member || callers.includes(member.toLowerCase())))
      .map(({ call }) => call);
  }
}
