import type { HighlighterCore } from "shiki/core";
import { loadOnce } from "~/pages/base/load-once.ts";

/** The one highlighter of the app, without languages: whoever shows code loads the grammar it needs into it. */
export const loadCodeHighlighter = loadOnce(createHighlighter);

async function createHighlighter(): Promise<HighlighterCore> {
  const [{ createCssVariablesTheme, createHighlighterCore }, { createJavaScriptRegexEngine }] =
    await Promise.all([import("shiki/core"), import("shiki/engine/javascript")]);
  return createHighlighterCore({
    // Its colours are the page's own, so they follow light and dark.
    themes: [createCssVariablesTheme({ name: "zumo", variablePrefix: "--code-" })],
    langs: [],
    // Half a megabyte of WebAssembly less than the other engine.
    engine: createJavaScriptRegexEngine({ forgiving: true }),
  });
}
