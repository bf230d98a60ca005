/*
 * Runs one opening of the phone, from the dialog's first drawing to its removal. A press or typed
 * text changes `state` or the conversations, and `draw()` then builds all the markup anew from
 * them. `connect()` asks whether the phone is enabled, reads the snapshot and starts to listen for
 * changes, and each announcement reads the snapshot and the shown thread again. Every wait for the
 * service can outlast the phone, so what follows it checks `isOpen()` or ends in `draw()`, which
 * does nothing once the phone has closed.
 */
import { assetAddress } from "../../kit/address";
import { messageOf } from "../../kit/read";
import { redraw } from "../../kit/redraw";
import { nearBottom } from "../../texting/message-state";
import type { RpChatApp } from "../app/app-types";
import { keepFocus } from "../app/focus";
import { readContactDraft, saveContact, saveContactDraft } from "./contact-edits";
import type { Conversations } from "./conversations";
import { onChanged, phoneActivity } from "./handover";
import { phoneLayer } from "./layer";
import { type PhoneState, phoneMarkup } from "./screens";
import { autofillReadiness, isPhoneEnabled } from "./service";

/** The phone while it is open. All that it shows comes from the service. Answers after its closing are ignored. */
export interface OpenPhone {
  draw(): void;
  showStatus(text: string): void;
  close(handsOver?: boolean): void;
}

/**
 * `canShow` is asked again at each drawing and before sending or saving, since permission can end
 * while the phone is open. `closed` is called once, after the dialog has gone and before any
 * handover begins.
 */
interface PhoneContext {
  conversations: Conversations;
  canShow(): boolean;
  closed(): void;
}

export function openPhone(app: RpChatApp, { conversations, canShow, closed }: PhoneContext): OpenPhone {
  const { model } = app;
  const rpId = model.activeId;
  // The three omitted fields aren't kept here, because `draw()` fetches them anew each time. A
  // copy in `state` could fall behind the drafts and messages.
  const state: Omit<PhoneState, "typed" | "messages" | "draft"> = {
    isEnabled: false,
    screen: "home",
    threads: [],
    contacts: [],
    thread: null,
    contact: null,
    isSaving: false,
    autofill: "",
  };
  let status = "";
  let stopListening: (() => void) | null = null;
  let hasClosed = false;
  const activity = phoneActivity(rpId, conversations);
  // `rpId` is fixed at opening, so an answer for this story is also dropped when another story has
  // become the active one.
  const isOpen = () => !hasClosed && model.activeId === rpId;

  function draw(): void {
    if (hasClosed) return;
    if (!canShow()) {
      close(false);
      return;
    }
    const { thread, contact } = state;
    const typed = contact ? readContactDraft(rpId, contact) : {};
    const [messages, draft] = thread ? [conversations.messages(thread), conversations.draft(thread)] : [[], ""];
    const log = () => layer.querySelector(".rp-phone-log");
    const before = log();
    // This has to be measured before the redraw, while the old log still has its old height.
    // Without an old log the answer is true, so a thread opens at its newest message, whereas a
    // member who has scrolled up stays there.
    const isAtEnd = !before || nearBottom(before);
    const artwork = assetAddress("phone/rerozora-phone-shell.png");
    redraw(layer, phoneMarkup({ ...state, messages, draft, typed }, artwork, status));
    const after = log();
    if (after && isAtEnd) after.scrollTop = after.scrollHeight;
  }

  function showStatus(text: string): void {
    status = text;
    draw();
  }

  // Clears both selections before it applies the change, so `thread` or `contact` is set only on a
  // screen that names it. The status of the previous screen goes too, and that call does the
  // drawing.
  function show(change: Partial<PhoneState>): void {
    Object.assign(state, { thread: null, contact: null, ...change });
    showStatus("");
  }

  async function connect(): Promise<void> {
    try {
      const isEnabled = await isPhoneEnabled(rpId);
      if (!isOpen()) return;
      if (!isEnabled) return showStatus("Shared-world phone backend is not enabled.");
      state.isEnabled = true;
      await readAll();
    } catch {
      if (isOpen()) showStatus("Shared-world phone backend is not connected yet.");
    }
  }

  async function readAll(): Promise<void> {
    if (!state.isEnabled || !canShow()) return;
    const { threads, contacts, topic } = await activity.read();
    if (!isOpen()) return;
    Object.assign(state, { threads, contacts });
    draw();
    if (stopListening || !topic.startsWith("rp-phone:")) return;
    stopListening = () => {};
    const stop = await onChanged(topic, async () => {
      await readAll();
      if (state.thread) await readThread(state.thread);
    });
    if (isOpen()) stopListening = stop;
    else stop();
  }

  async function openThread(threadId: string): Promise<void> {
    await conversations.open(threadId);
    if (!isOpen()) return;
    show({ screen: "thread", thread: threadId });
    await readThread(threadId).catch((failure: unknown) => showStatus(messageOf(failure, "Messages unavailable.")));
  }

  async function readThread(threadId: string): Promise<void> {
    await conversations.read(rpId, threadId);
    if (isOpen()) draw();
  }

  const contactShown = () => state.contacts.find(({ character_id }) => character_id === state.contact);

  async function save(form: HTMLFormElement): Promise<void> {
    const contact = contactShown();
    if (contact?.editable !== true || state.isSaving || !canShow()) return;
    state.isSaving = true;
    draw();
    try {
      const saved = await saveContact(rpId, contact, form);
      // Maps the list as it is after the wait, so that a snapshot read during the save isn't
      // overwritten by an older list.
      state.contacts = state.contacts.map((each) =>
        each.character_id === contact.character_id ? { ...each, ...saved } : each,
      );
      status = "Contact saved.";
    } catch (failure) {
      status = messageOf(failure, "Contact update unavailable.");
    }
    state.isSaving = false;
    draw();
  }

  async function checkAutofill(): Promise<void> {
    state.autofill = await autofillReadiness();
    draw();
  }

  const ACTIONS: Readonly<Record<string, (id: string) => void>> = {
    // Closes the phone from home or settings and otherwise goes home. From a contact it therefore
    // leads to home, not to the list of contacts.
    back: () => (["home", "settings"].includes(state.screen) ? close() : show({ screen: "home" })),
    settings: () => show({ screen: "settings" }),
    home: () => show({ screen: "home" }),
    contacts: () => show({ screen: "contacts" }),
    rp() {
      close();
      app.navigate("chat");
    },
    contact: (id) => show({ screen: "contact", contact: id }),
    thread: (id) => void openThread(id),
    retry(id) {
      if (state.thread) conversations.retry(rpId, state.thread, id);
    },
    discard(id) {
      if (state.thread) conversations.discard(state.thread, id);
    },
    autofill: () => void checkAutofill(),
  };

  // Called before `showModal()` moves the focus into the dialog, so that `close()` can give it
  // back.
  const returnFocus = keepFocus(app.root);
  const layer = phoneLayer({
    pressed: (control, id) => ACTIONS[control]?.(id),
    // In a thread the text becomes the conversation's draft. On a contact the whole form is
    // stored, and nothing is redrawn.
    typed({ value, form }) {
      const contact = contactShown();
      if (state.thread) {
        conversations.write(state.thread, value);
        draw();
      } else if (form && contact) saveContactDraft(rpId, contact, form);
    },
    submitted(form) {
      if (state.screen !== "thread") void save(form);
      else if (state.thread && state.isEnabled && canShow()) conversations.send(rpId, state.thread);
    },
    dismissed: () => close(),
  });

  /** Closes the phone. Unless `handsOver` is false, the story continues from what happened there. */
  function close(handsOver = true): void {
    if (hasClosed) return;
    hasClosed = true;
    layer.remove();
    returnFocus();
    stopListening?.();
    closed();
    if (handsOver && state.isEnabled && canShow()) void activity.handOver(app);
  }

  document.body.append(layer);
  draw();
  layer.showModal();
  void connect();
  return { draw, showStatus, close };
}
