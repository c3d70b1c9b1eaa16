import { expect, test } from "vitest";
import { loadCodeHighlighter } from "./code-highlighter.ts";

test("colours code with the page's own variables, in a language that is loaded into it later", async () => {
  const highlighter = await loadCodeHighlighter();
  expect(await loadCodeHighlighter()).toBe(highlighter);
  await highlighter.loadLanguage(import("@shikijs/langs/typescript"));
  const [line] = highlighter.codeToTokensBase('const name = "Maya";', {
    lang: "typescript",
    theme: "zumo",
    // The first line compiles the grammar, which may take its time on a busy machine.
    tokenizeTimeLimit: 60_000,
  });
  expect(line?.find(({ content }) => content === "const")?.color).toBe("var(--code-token-keyword)");
  expect(line?.find(({ content }) => content.includes("Maya"))?.color).toMatch(/^var\(--code-token-string/);
});
