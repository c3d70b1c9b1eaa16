import { expect, test } from "vitest";
import { colourCode } from "./colour-code.ts";

const colour = async (text: string, language: "json" | "markdown" | "typescript" = "json") =>
  (await colourCode(text, language, () => true))!;

test("what spans hundreds of lines has one colour", async () => {
  const lines = await colour(`/*\n${"cup\n".repeat(500)}*/\nconst cup = 1;`, "typescript");
  expect(new Set(lines.slice(0, 502).flatMap((line) => line.map(({ color }) => color)))).toEqual(
    new Set(["var(--code-token-comment)"]),
  );
  expect(lines[502]?.[0]).toMatchObject({ content: "const", color: "var(--code-token-keyword)" });
});

test.each([
  ["a long line", `[${'{"id":12,"on":true},'.repeat(9000)}0]`],
  ["brackets that open on every line", "[\n".repeat(19_000)],
])("%s holds nobody up, and can be read", async (_, text) => {
  const lines = await colour(`{"a": 1}\n${text}`);
  expect(lines[0]!.length).toBeGreaterThan(1);
  expect(lines.map((line) => line.map(({ content }) => content).join("")).join("\n")).toBe(
    `{"a": 1}\n${text}`,
  );
  expect(Math.max(...lines.map((line) => line.length))).toBeLessThan(20);
});

test("a line that would take minutes stays plain, and the next text has its colours", async () => {
  const row = `a${"~".repeat(4000)}a`;
  const [lines, next] = await Promise.all([colour(`${row}\n# Cups`, "markdown"), colour("[1]")]);
  expect(lines).toEqual([[{ content: row }], [{ content: "# Cups" }]]);
  expect(next[0]!.length).toBeGreaterThan(1);
});
