import { expect, test } from "vitest";
import { agentPageTitle } from "~/pages/threads/tabs/page-title.ts";
import { extractHeredocPage } from "./heredoc-page.ts";
import { cutPartialHtml, pageContentKey, showablePage } from "./partial-page.ts";
import { resolveShellPath } from "./shell-path.ts";

const page = "site/index.html";

test.each<[string, string, string, object | undefined]>([
  [
    "still being streamed",
    "cd site && cat > index.html <<'PAGE'\n<p>One\n<p>Tw",
    "",
    { text: "<p>One\n<p>Tw", append: false },
  ],
  ["whole", "cat <<EOF > site/index.html.tmp\n<p>\nEOF\nmv a b", "", { text: "<p>", append: false }],
  [
    "written in two pieces",
    "cat > index.html <<A\n1\nA\ncat >> index.html <<A\n2\nA",
    "site",
    { text: "1\n2", append: false },
  ],
  ["added to", "tee -a $ZUMO_WORKSPACE/site/index.html <<-END\n1\n\tEND\n", "", { text: "1", append: true }],
  ["only complained about", "make 2> site/index.html <<A\n1\nA", "", undefined],
  ["another file", "cat > /tmp/site/index.html <<A\n1\nA", "", undefined],
])("a page that is %s", (_, command, cwd, found) => {
  expect(extractHeredocPage(command, page, cwd)).toEqual(found);
});

test.each([
  ["site", "../index.html", "index.html"],
  ["", "..", undefined],
  ["", "/tmp/x", undefined],
  ["site", "${ZUMO_WORKSPACE}/a//./b", "a/b"],
  ["site", "/workspace", ""],
  ["site", "/workspaces/a", undefined],
])("from “%s”, %s leads to %s", (base, path, end) => {
  expect(resolveShellPath(base, path)).toBe(end);
});

test.each([
  ["<p>a</p><style>p {", "<p>a</p>"],
  ["<style>a</style><p>Fish &amp", "<style>a</style><p>Fish "],
  ["<p>a<di", "<p>a"],
  ["<!-- a --><p>b<!-- c <!-- d", "<!-- a --><p>b"],
  ["<p>whole</p>", "<p>whole</p>"],
  ["<template><p>a</template><script>1</script><title>b", "<template><p>a</template><script>1</script>"],
])("what is unfinished in %s stays out", (text, cut) => {
  expect(cutPartialHtml(text)).toBe(cut);
});

test("a page shows once there is something to see", () => {
  const words = "A short text of some words";
  expect(showablePage(`<head><title>${words}</title></head>`)).toBe("");
  expect(showablePage(`<body><header class="zk-page-head">${words}</header><p>Hello`)).toBe("");
  expect(showablePage(`<body><p>${words}`)).toBe(`<body><p>${words}`);
  expect(showablePage(`<body><img src="a.png">`)).toBe(`<body><img src="a.png">`);
});

test.each([
  ["plain script", `<script>${"if (a < b) c = 1; ".repeat(40_000)}</script>`],
  ["unfinished tags", "<header <title ".repeat(40_000)],
  ["one endless tag", `<body>${"<header ".repeat(32_000)}>`],
  ["tags that only a style ends", `<body>${"<header ".repeat(80_000)}<style></style>`],
])("a page full of %s is looked through at once", (_, text) => {
  const start = performance.now();
  showablePage(text);
  agentPageTitle("a.html", text);
  expect(performance.now() - start).toBeLessThan(2000);
});

test("equal pages have equal keys", () => {
  expect(pageContentKey("abc\n")).toBe("7aigaz-3");
});
