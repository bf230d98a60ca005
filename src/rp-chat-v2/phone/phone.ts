import "./phone.css";
import { typedText } from "../../backend/typed-text";
import type {} from "../../founder/autofill-gateway";
import { assetAddress } from "../../kit/address";
import { closestTo } from "../../kit/closest-to";
import { hear } from "../../kit/events";
import { newId } from "../../kit/ids";
import { partner, publish } from "../../kit/publish";
import { messageOf, parseJson, recordOf, textOf } from "../../kit/read";
import { redraw } from "../../kit/redraw";
import { pressesIn } from "../../kit/single-presses";
import type {} from "../../texting/gate";
import { nearBottom } from "../../texting/message-state";
import type { RpChatApp } from "../app/app-types";
import { keepFocus } from "../app/focus";
import { phoneConversations } from "./conversations";
import { handOver, onChanged } from "./handover";
import { FIELDS, type PhoneState, phoneMarkup } from "./screens";
import { askPhone, isPhoneEnabled, type PhoneContact, type PhoneSnapshot, readPhone } from "./service";

/** The phone within the open story. All that it shows is the service's; it makes up nothing. */
export interface RpPhone {
  canShow(): boolean;
  open(): void;
  close(handsOver?: boolean): void;
}

declare global {
  interface Window {
    RerozoraRPPhone?: RpPhone;
    /** Gives the phone the story that it lies in. */
    setupRerozoraRPPhone?: (app: RpChatApp) => void;
  }
}

export function rpPhone(): void {
  let app: RpChatApp | null = null;
  let layer: HTMLDialogElement | null = null;
  let snapshot: PhoneSnapshot | null = null;
  /** How many of the conversations' changes the snapshot holds: the story is to hear of all. */
  let changesInSnapshot = 0;
  let stopListening: (() => void) | null = null;
  let returnFocus = () => {};
  let status = "";
  const conversations = phoneConversations({ draw, tell });
  const closed = (): PhoneState => ({
    isEnabled: false,
    screen: "home",
    threads: [],
    contacts: [],
    thread: null,
    contact: null,
    typed: {},
    messages: [],
    draft: "",
    isSaving: false,
    autofill: "",
  });
  let state = closed();

  const canShow = (): boolean => {
    const distribution = String(window.RerozoraFrontendConfig?.distribution ?? "direct").toLowerCase();
    return app !== null && distribution !== "play" && partner("RerozoraTextingGate")?.granted() === true;
  };

  function draw(): void {
    if (!layer) return;
    if (!canShow()) {
      close(false);
      return;
    }
    const { thread } = state;
    const [messages, draft] = thread ? [conversations.messages(thread), conversations.draft(thread)] : [[], ""];
    const typed = recordOf(parseJson(typedInContact()?.read() ?? ""));
    const log = () => layer?.querySelector(".rp-phone-log");
    const before = log();
    const isAtEnd = !before || nearBottom(before);
    const artwork = assetAddress("phone/rerozora-phone-shell.png");
    redraw(layer, phoneMarkup({ ...state, messages, draft, typed }, artwork, status));
    const after = log();
    if (after && isAtEnd) after.scrollTop = after.scrollHeight;
  }

  function tell(text: string): void {
    status = text;
    draw();
  }

  /** The work of one opening: what comes after the phone was closed, or for another story, is dropped. */
  function opening() {
    const [mine, rpId] = [layer, app?.model.activeId ?? ""];
    return { rpId, isOpen: () => layer !== null && layer === mine && app?.model.activeId === rpId };
  }

  async function readAll({ rpId, isOpen }: ReturnType<typeof opening>): Promise<void> {
    if (!state.isEnabled || !canShow()) return;
    const changesBefore = conversations.changes();
    const next = await readPhone(rpId);
    if (!isOpen()) return;
    snapshot = next;
    changesInSnapshot = changesBefore;
    Object.assign(state, { threads: next.threads, contacts: next.contacts });
    draw();
    if (stopListening || !next.topic.startsWith("rp-phone:")) return;
    stopListening = () => {};
    const stop = await onChanged(next.topic, async () => {
      await readAll({ rpId, isOpen });
      if (state.thread) await readThread(state.thread);
    });
    if (isOpen()) stopListening = stop;
    else stop();
  }

  async function openThread(threadId: string): Promise<void> {
    const { isOpen } = opening();
    await conversations.open(threadId);
    if (!isOpen()) return;
    show({ screen: "thread", thread: threadId });
    await readThread(threadId).catch((failure: unknown) => tell(messageOf(failure, "Messages unavailable.")));
  }

  async function readThread(threadId: string): Promise<void> {
    const { rpId, isOpen } = opening();
    await conversations.read(rpId, threadId);
    if (isOpen()) draw();
  }

  function send(): void {
    if (state.thread && state.isEnabled && canShow()) conversations.send(opening().rpId, state.thread);
  }

  /** What is changed in the open contact stays in this tab until it is saved. */
  const typedInContact = () => (state.contact ? typedText(`contact.${opening().rpId}.${state.contact}`) : null);

  function typedAbout({ form }: Pick<HTMLInputElement, "form">): void {
    const contact = state.contacts.find(({ character_id }) => character_id === state.contact);
    if (!form || !contact) return;
    const typed = [...new FormData(form)].filter(([name, text]) => text !== textOf(contact[name]));
    typedInContact()?.keep(typed.length > 0 ? JSON.stringify(Object.fromEntries(typed)) : "");
  }

  async function saveContact(form: HTMLFormElement): Promise<void> {
    const contact = state.contacts.find(({ character_id }) => character_id === state.contact);
    if (contact?.editable !== true || state.isSaving || !canShow()) return;
    const { rpId, isOpen } = opening();
    const typed = typedInContact();
    const fields = new FormData(form);
    const given = Object.fromEntries(FIELDS.map(([name]) => [name, String(fields.get(name) ?? "")]));
    state.isSaving = true;
    draw();
    try {
      const { ok, contact: saved } = await askPhone("update_contact", rpId, {
        character_id: contact.character_id,
        expected_version: contact.version,
        idempotency_key: newId(),
        ...given,
      });
      if (ok !== true || !saved) throw new Error("Contact update was not confirmed.");
      state.contacts = state.contacts.map((each) =>
        each.character_id === contact.character_id ? ({ ...each, ...recordOf(saved) } as PhoneContact) : each,
      );
      typed?.keep("");
      status = "Contact saved.";
    } catch (failure) {
      status = messageOf(failure, "Contact update unavailable.");
    }
    if (!isOpen()) return;
    state.isSaving = false;
    draw();
  }

  async function checkAutofill(): Promise<void> {
    const { isOpen } = opening();
    const answer = await partner("RerozoraUnifiedAutofillV2")
      ?.capabilities()
      .then((said) => `Autofill gateway: ${recordOf(said).ready === true ? "ready" : "not enabled"}`)
      .catch(() => "Autofill v2 is unavailable. Existing Autofill is unchanged.");
    if (!isOpen()) return;
    state.autofill = answer ?? "Autofill v2 is unavailable. Existing Autofill is unchanged.";
    draw();
  }

  function show(change: Partial<PhoneState>): void {
    status = "";
    Object.assign(state, { thread: null, contact: null, ...change });
    draw();
  }

  const ACTIONS: Readonly<Record<string, (id: string) => void>> = {
    back: () => (["home", "settings"].includes(state.screen) ? close() : show({ screen: "home" })),
    settings: () => show({ screen: "settings" }),
    home: () => show({ screen: "home" }),
    contacts: () => show({ screen: "contacts" }),
    rp() {
      close();
      app?.navigate("chat");
    },
    contact: (id) => show({ screen: "contact", contact: id }),
    thread: (id) => void openThread(id),
    retry(id) {
      if (state.thread) conversations.retry(opening().rpId, state.thread, id);
    },
    discard(id) {
      if (state.thread) conversations.discard(state.thread, id);
    },
    autofill: () => void checkAutofill(),
  };

  function newLayer(): HTMLDialogElement {
    const dialog = document.createElement("dialog");
    dialog.className = "rp-phone";
    dialog.setAttribute("aria-label", "RP phone");
    const press = pressesIn(dialog, '[data-phone="discard"]');
    dialog.addEventListener("click", (event) => {
      if (event.target === dialog) return close();
      const control = closestTo(event, "[data-phone]");
      if (!control) return;
      const { phone = "", id = "" } = control.dataset;
      void press(event, control, () => ACTIONS[phone]?.(id));
    });
    dialog.addEventListener("input", ({ target }) => {
      if (!(target instanceof HTMLTextAreaElement || target instanceof HTMLInputElement)) return;
      if (!state.thread) return typedAbout(target);
      conversations.write(state.thread, target.value);
      draw();
    });
    dialog.addEventListener("submit", (event) => {
      event.preventDefault();
      if (state.screen === "thread") send();
      else void saveContact(event.target as HTMLFormElement);
    });
    dialog.addEventListener("cancel", (event) => {
      event.preventDefault();
      close();
    });
    return dialog;
  }

  async function open(): Promise<void> {
    if (layer || !canShow() || !app?.model.activeId) return;
    state = closed();
    [snapshot, status] = [null, ""];
    returnFocus = keepFocus(app.root);
    layer = newLayer();
    document.body.append(layer);
    draw();
    layer?.showModal();
    const here = opening();
    try {
      const isEnabled = await isPhoneEnabled(here.rpId);
      if (!here.isOpen()) return;
      if (!isEnabled) return tell("Shared-world phone backend is not enabled.");
      state.isEnabled = true;
      await readAll(here);
    } catch {
      if (here.isOpen()) tell("Shared-world phone backend is not connected yet.");
    }
  }

  function close(handsOver = true): void {
    if (!layer) return;
    const { rpId } = opening();
    const last = handsOver && state.isEnabled && canShow() ? snapshot : null;
    const isBehind = conversations.changes() !== changesInSnapshot;
    layer.remove();
    layer = null;
    returnFocus();
    state = closed();
    stopListening?.();
    stopListening = null;
    if (!last || !app) return;
    const host = app;
    const latest = isBehind ? conversations.settled().then(() => readPhone(rpId)) : Promise.resolve(last);
    void latest.catch(() => last).then((phone) => handOver(host, rpId, phone));
  }

  publish("RerozoraRPPhone", { canShow, open: () => void open(), close });
  publish("setupRerozoraRPPhone", (opened) => {
    app = opened;
    const closeWhenForbidden = () => {
      if (!canShow()) close(false);
    };
    hear("rerozora:rp-phone-gate", closeWhenForbidden);
    hear("rerozora:session", closeWhenForbidden);
  });
}
