import type { Plugin } from "vite";

/**
 * Leaves parts of the client library out of the built site: those for passkeys, crypto wallets and the administration
 * of accounts, which aren't used here. They are a fifth of its size. If a new version of the library needs another name
 * from these files, the build reports it.
 */
export const leanClient = (): Plugin => ({
  name: "lean-client",
  apply: "build",
  load(id) {
    const [, file = ""] = /auth-js\/dist\/module\/(?:lib\/)?(.+)\.js$/.exec(id.replaceAll("\\", "/")) ?? [];
    return LEFT_OUT.get(file);
  },
});

const nothing = (...names: string[]): string => names.map((name) => `export const ${name} = undefined;`).join("");

const LEFT_OUT = new Map([
  ["GoTrueAdminApi", "export default class {}"],
  [
    "webauthn",
    `export class WebAuthnApi {}${nothing(
      "browserSupportsWebAuthn",
      "createCredential",
      "deserializeCredentialCreationOptions",
      "deserializeCredentialRequestOptions",
      "getCredential",
      "serializeCredentialCreationResponse",
      "serializeCredentialRequestResponse",
      "webAuthnAbortService",
    )}`,
  ],
  ["web3/ethereum", nothing("createSiweMessage", "fromHex", "getAddress", "toHex")],
]);
