import { expect, test } from "vitest";
import { isInUiScope, pathNamedByPage, scopeRefusalText } from "./ui-scope.ts";

test.each([
  ["apps/shop/ui/index.html", "apps/shop/pics/a.png", true],
  ["/workspace/apps/shop/ui/index.html", "apps/shop/pics/a.png", true],
  ["/apps/shop/index.html", "workspace/apps/shop/a.png", true],
  ["apps/shop/index.html", "apps/shop-2/a.png", false],
  ["apps/shop/index.html", "apps/shop/../secret.txt", false],
  ["apps/shop/index.html", "/apps/shop/a.png", false],
  ["index.html", "a.png", false],
  ["ui/index.html", "a.png", false],
])("the page %s reads %s: %s", (page, path, reads) => {
  expect(isInUiScope(page, path)).toBe(reads);
});

test.each([
  ["apps/shop/ui/index.html", "../hero.png", "apps/shop/hero.png"],
  ["apps/shop/ui/index.html", "./hero.png", "apps/shop/hero.png"],
  ["apps/shop/index.html", "apps/shop/hero.png", "apps/shop/hero.png"],
  ["/workspace/apps/shop/index.html", "apps/shop/hero.png", "apps/shop/hero.png"],
  ["index.html", "hero.png", "hero.png"],
])("the page %s means by %s the file %s", (page, name, path) => {
  expect(pathNamedByPage(page, name)).toBe(path);
});

test("a refusal names the folder that the page may read", () => {
  expect(scopeRefusalText("apps/shop/ui/index.html")).toBe("it reads only files in apps/shop/");
  expect(scopeRefusalText("/index.html")).toBe("a UI at the root of the tree reads no files");
});
