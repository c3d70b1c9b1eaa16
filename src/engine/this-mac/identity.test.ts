/*
 * Runs computerID and computerName on fixed output instead of the system's tools.
 */
import { expect, test } from "vitest";
import type { RunTool } from "~/src/shared/tools.ts";
import { computerID, computerName } from "./identity.ts";

const printing =
  (stdout: string): RunTool =>
  async () => ({ stdout, stderr: "" });
const hardware = "7C9E6679-7425-40DE-944B-E07FC1F90AE7";

test("a Mac keeps its id for each person and workspace", async () => {
  const run = printing(`  "IOPlatformUUID" = "${hardware}"\n`);
  const id = await computerID(run, "maya", "studio");
  // The 5 and the [89ab] are the version and variant that computerID sets in bytes 6 and 8.
  expect(id).toMatch(/^[\da-f]{8}-[\da-f]{4}-5[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/);
  const lowerCase = printing(`"IOPlatformUUID" = "${hardware.toLowerCase()}"`);
  expect(await computerID(lowerCase, "maya", "studio")).toBe(id);
  expect(await computerID(run, "maya", "press")).not.toBe(id);
});

// An emoji counts as one character though it takes two UTF-16 units, so none is cut in half.
// Control characters alone leave nothing, which gives the fallback.
test.each([
  [" Maya’s MacBook Pro\n", "Maya’s MacBook Pro"],
  ["🎨".repeat(150), "🎨".repeat(100)],
  ["\u0007\u0007", "This Mac"],
])("a Mac called %j", async (given, name) => {
  expect(await computerName(printing(given))).toBe(name);
});
