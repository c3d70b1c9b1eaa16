/*
 * Checks the links, the shared address and the script escaping that siteHead returns.
 */
import { expect, test } from "vitest";
import { siteHead } from "./head.ts";

// The root is a case of its own: adding ".md" to "/" would give "/.md".
test.each([
  ["/", "https://zumo.example/", "/index.md"],
  ["/docs/sign-in", "https://zumo.example/docs/sign-in", "/docs/sign-in.md"],
])("%s names its address and its Markdown text", (path, address, text) => {
  // The order counts: canonical first, then Markdown.
  const { meta, links } = siteHead(path, "Title", "Description");
  expect(links?.map(({ href }) => href)).toEqual([address, text]);
  expect(meta).toContainEqual({ property: "og:url", content: address });
});

// Parsing turns the escapes back into "<", so the description survives unchanged.
test("no text can end the script that holds the structured data", () => {
  const description = "</script><script>alert(1)</script>";
  const [script] = siteHead("/", "Title", description, { "@type": "Thing", description }).scripts!;
  expect(script!.children).not.toContain("<");
  expect(JSON.parse(script!.children)).toEqual({
    "@context": "https://schema.org",
    "@type": "Thing",
    description,
  });
});
