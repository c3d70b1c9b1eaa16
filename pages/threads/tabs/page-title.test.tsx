import { expect, test } from "vitest";
import { agentPageTitle, presentedTitle } from "./page-title.ts";

test.each([
  ["its own title", agentPageTitle("a.html", "<title>Tea &amp; \u202Epies</title>"), "Tea & pies"],
  [
    "the name of its file",
    agentPageTitle("lists/price-\u202Elist.html", "<title>\u200F</title>"),
    "Price list",
  ],
  [
    "the last title that it was presented with",
    presentedTitle([{ title: "Tea\u2069" }, { title: "" }]),
    "Tea",
  ],
])("a page is called by %s, without signs that turn the words beside it", (_, title, shown) => {
  expect(title).toBe(shown);
});
