import type { Plugin } from "vite";

/**
 * Nobody signs in here with a passkey or a wallet, and nobody administers accounts, yet the client library brings along
 * a fifth of its weight for that. A built site leaves it out. Should the library ask one of these files for a new name,
 * the build says so.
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
