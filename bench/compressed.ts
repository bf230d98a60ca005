import { createServer, request } from "node:http";
import type { AddressInfo } from "node:net";
import { createGzip } from "node:zlib";

const TEXT = /^(text|application\/(json|javascript|manifest))|svg/;

/**
 * Web hosts compress text, and let browsers cache the files that are named after their content. The preview server does
 * neither, so this proxy does both.
 */
export async function compressedSite(site: string) {
  const server = createServer((asked, answer) => {
    const { method, headers } = asked;
    const passedOn = request(site + asked.url, { method, headers }, (found) => {
      const kept = { ...found.headers };
      if (asked.url?.includes("/code/")) kept["cache-control"] = "public, max-age=31536000, immutable";
      const isText = TEXT.test(kept["content-type"] ?? "") && !kept["content-encoding"];
      if (isText) {
        delete kept["content-length"];
        kept["content-encoding"] = "gzip";
      }
      answer.writeHead(found.statusCode ?? 500, kept);
      (isText ? found.pipe(createGzip()) : found).pipe(answer);
    });
    passedOn.on("error", () => answer.destroy());
    asked.pipe(passedOn);
  });
  await new Promise<void>((ready) => server.listen(0, "localhost", ready));
  return {
    address: `http://localhost:${(server.address() as AddressInfo).port}`,
    close: () => void server.close(),
  };
}
