/*
 * Compares the exact strings that the template tag and `attributes` write, and checks that they
 * throw where a value has no place. What happens to a value depends on the markup before it, so
 * the same value is tried in texts, quoted attributes, addresses and bare tags.
 */
import { describe, expect, it } from "vitest";
import { attributes, html } from "./html";

describe("html", () => {
  it("escapes every value except other markup", () => {
    const rows = ["<b>", "a & b"].map((name) => html`<li>${name}</li>`);
    expect(String(html`<ul title="${'"><script>'}">${rows}${false}${null}${0}</ul>`)).toBe(
      '<ul title="&quot;&gt;&lt;script&gt;"><li>&lt;b&gt;</li><li>a &amp; b</li>0</ul>',
    );
  });

  // Spaces and control characters are ignored when the scheme is read, so a line break inside it
  // hides nothing. An address without a scheme is relative and stays.
  it.each([
    ["javascript:alert(1)", "about:blank"],
    [" java\nscript:alert(1)", "about:blank"],
    ["data:text/html,<script>", "about:blank"],
    ["data:image/png;base64,AA==", "data:image/png;base64,AA=="],
    ["rps.html?view=a&id=1#/chat", "rps.html?view=a&amp;id=1#/chat"],
    ["https://example.org/a", "https://example.org/a"],
  ])("an address %j is written as %j", (address, written) => {
    expect(String(html`<a class="x" href="${address}">x</a>`)).toBe(`<a class="x" href="${written}">x</a>`);
    expect(String(html`<a ${attributes({ href: address })}>x</a>`)).toBe(`<a href="${written}">x</a>`);
  });

  it("drops line breaks beside tags and between values, and keeps one within a sentence as a space", () => {
    const [name, mark] = ["Ann", html`<i></i>`];
    // The tag drops breaks beside tags and between values, but leaves those between attributes and
    // after "and" as they are. The replacement shortens these to one space, as a browser would
    // show the text.
    expect(
      String(html`
        <p class="a"
          id="b">
          ${mark}
          ${name}
          <b>is</b> here
        </p>
        ${name} and
        ${name}
      `).replace(/\s+/g, " "),
    ).toBe('<p class="a" id="b"><i></i>Ann<b>is</b> here</p>Ann and Ann');
    expect(String(html`<textarea>${"\nWords"}</textarea>`)).toBe("<textarea>\n\nWords</textarea>");
  });

  it("refuses places in which no value is safe", () => {
    const value = "x";
    // The first two throw because of the template alone, whatever the value. The third is a valid
    // place, but its value isn't a bare name.
    expect(() => html`<a onclick="${value}">`).toThrow();
    expect(() => html`<a title=${value}>`).toThrow();
    expect(() => html`<a title="a" ${"onclick=alert(1)"}>`).toThrow();
    expect(() => attributes({ onclick: value })).toThrow();
  });

  it("writes or leaves out optional attributes", () => {
    const row = (busy: boolean) =>
      html`<button type="button" ${attributes({ disabled: busy, "data-id": 'a"b', hidden: null })}>x</button>`;
    expect(String(row(true))).toBe('<button type="button" disabled data-id="a&quot;b">x</button>');
    // The apostrophe in the title is inside double quotes that are still open. If it were
    // overlooked, the "<" would count as a bare attribute and throw.
    expect(String(html`<input type="checkbox" ${"checked"} title="it's ${"<"} fine">`)).toBe(
      '<input type="checkbox" checked title="it\'s &lt; fine">',
    );
  });
});
