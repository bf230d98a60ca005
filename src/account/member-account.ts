import type { Backend } from "../backend/client";
import { type Account, openAccount } from "../service/account";
import { keepForPages } from "./known-member";

let asked: { by: string | undefined; answer: Promise<Account> } | null = null;

/**
 * The member's account. Parts of a page that need it at the same time share one request. The answer is also stored, so
 * that every page knows the member's name.
 */
export function memberAccount(backend: Backend): Promise<Account> {
  const by = backend.user()?.id;
  if (asked && asked.by === by) return asked.answer;
  const mine = { by, answer: loadAccount(backend, by) };
  asked = mine;
  const forget = () => {
    if (asked === mine) asked = null;
  };
  mine.answer.then(forget, forget);
  return mine.answer;
}

async function loadAccount(backend: Backend, member: string | undefined): Promise<Account> {
  const account = await openAccount(backend);
  const { isBlocked, name, handle, bio, email, picture } = account;
  if (member && !isBlocked) keepForPages(member, { name, handle, bio, email, picture });
  return account;
}
