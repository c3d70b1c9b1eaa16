import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { colourCode } from "./colour-code.ts";

// A line that takes too long stays plain, and on a busy machine any line may.
beforeEach(() => void vi.useFakeTimers({ toFake: ["Date"] }));
afterEach(() => void vi.useRealTimers());

const colour = async (text: string, language: "json" | "typescript" = "json") =>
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
