/*
 * Checks in the browser how a DOM selection becomes a page number with text offsets. Each case
 * builds its pages as sections, registers a text map for each, selects from one word to another,
 * and compares the words that the returned offsets cut out.
 */
import { afterEach, expect, test } from "vitest";
import { passageTextMap } from "~/pages/viewers/find/passage-text-map.ts";
import { registerTextMap } from "~/pages/viewers/find/text-map.ts";
import { selectionToPassage } from "./selection-to-passage.ts";

afterEach(() => document.body.replaceChildren());

/** Selects from the first word to the end of the second, both found in the pages. */
function select(pages: readonly string[], from: string, to: string) {
  document.body.innerHTML = pages
    .map((html, index) => `<section data-passage-text data-page="${index + 1}">${html}</section>`)
    .join("<hr>");
  // selectionToPassage looks up the map by element and skips a section that has none, so the maps
  // are registered before it runs.
  const texts = [...document.querySelectorAll("section")].flatMap((element) => {
    const map = passageTextMap(element);
    registerTextMap(element, map);
    return map.nodes;
  });
  const range = document.createRange();
  const start = texts.find(({ data }) => data.includes(from))!;
  const end = texts.find(({ data }) => data.includes(to))!;
  range.setStart(start, start.data.indexOf(from));
  range.setEnd(end, end.data.indexOf(to) + to.length);
  document.getSelection()!.removeAllRanges();
  document.getSelection()!.addRange(range);
  const found = selectionToPassage(document.body);
  // Puts the selected slice in place of the whole page text, so that the tests can name words and
  // not offsets.
  return found && { ...found, text: found.text.slice(found.start, found.end) };
}

const pages = ["<h1>Cups</h1><p>Two <b>sage</b> cups.</p>", "<p>One table.</p>"];

test("a selection runs through marked-up words, line by line", () => {
  expect(select(pages, "Cups", "sage")).toMatchObject({ page: 1, text: "Cups\nTwo sage", clipped: false });
});

test("of a selection over several pages, the first page's part is taken", () => {
  expect(select(pages, "sage", "One")).toMatchObject({ page: 1, text: "sage cups.", clipped: true });
  // The blank first page trims to nothing and drops out, which leaves a single passage, so it does
  // not count as clipped.
  expect(select(["<p> </p>", "<p>One table.</p>"], " ", "One")).toMatchObject({
    page: 2,
    text: "One",
    clipped: false,
  });
});
