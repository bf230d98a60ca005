import { createServer, request } from "node:http";
import type { AddressInfo } from "node:net";
import { createGzip } from "node:zlib";

const TEXT = /^(text|application\/(json|javascript|manifest))|svg/;

/**
 * Web hosts compress text, and let browsers cache the files that are named after their content. The preview server does
 * neither, so this proxy does both.
 */
export async function compressedSite(site: string) {
  const server = createServer((incoming, answer) => {
    const { method, headers } = incoming;
    const outgoing = request(site + incoming.url, { method, headers }, (received) => {
      const sentHeaders = { ...received.headers };
      if (incoming.url?.includes("/code/")) sentHeaders["cache-control"] = "public, max-age=31536000, immutable";
      const isText = TEXT.test(sentHeaders["content-type"] ?? "") && !sentHeaders["content-encoding"];
      if (isText) {
        delete sentHeaders["content-length"];
        sentHeaders["content-encoding"] = "gzip";
      }
      answer.writeHead(received.statusCode ?? 500, sentHeaders);
      (isText ? received.pipe(createGzip()) : received).pipe(answer);
    });
    outgoing.on("error", () => answer.destroy());
    incoming.pipe(outgoing);
  });
  await new Promise<void>((ready) => server.listen(0, "localhost", ready));
  return {
    address: `http://localhost:${(server.address() as AddressInfo).port}`,
    close: () => void server.close(),
  };
}
