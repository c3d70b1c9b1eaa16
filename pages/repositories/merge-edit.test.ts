/*
 * Checks how typed text is merged with a newer saved version of the same file. An edit is built
 * from the version it began with, then merged with a later one. The outcome is a merged text that
 * begins from the newest version, the unchanged edit set apart, the edit as it was, or nothing for
 * a different file.
 */
import { expect, test } from "vitest";
import { mergeEdit, versionOf } from "./merge-edit.ts";

const saved = { admissionId: "1", nodeId: "plan", pending: false };

const plan = "# Plan\n\nCups at nine.\n\nGlaze at ten.\n";

// The case without a line end shows how a conflict can still be joined. Base "a" became "a b" here
// and "a", "c" there; the saved side still starts with the base, so its extra "c" goes after "a
// b". With an empty base, "one" and "two" both replace the one empty line, and nothing can be
// joined.
test.each([
  {
    name: "changes in two places",
    mine: plan.replace("nine", "eight"),
    theirs: plan.replace("ten", "noon"),
    merged: "# Plan\n\nCups at eight.\n\nGlaze at noon.\n",
  },
  {
    name: "a word here, a paragraph there",
    mine: plan.replace("ten", "noon"),
    theirs: `${plan}\nFire at four.\n`,
    merged: "# Plan\n\nCups at nine.\n\nGlaze at noon.\n\nFire at four.\n",
  },
  {
    name: "two paragraphs at the end, the saved one first",
    mine: `${plan}\nSweep the floor.\n`,
    theirs: `${plan}\nFire at four.\n`,
    merged: `${plan}\nFire at four.\n\nSweep the floor.\n`,
  },
  { name: "the same change", mine: `${plan}Done.`, theirs: `${plan}Done.`, merged: `${plan}Done.` },
  { name: "a changed last line that has no end", base: "a", mine: "a b", theirs: "a\nc", merged: "a b\nc" },
  {
    name: "other line ends",
    base: "a\r\nb\r\n",
    mine: "a\nb\nc\n",
    theirs: "x\r\nb\r\n",
    merged: "x\r\nb\r\nc\r\n",
  },
  { name: "two texts of a file that was empty", base: "", mine: "one", theirs: "two", merged: undefined },
  {
    name: "one line that both have changed",
    mine: plan.replace("nine", "eight"),
    theirs: plan.replace("nine", "seven"),
    merged: undefined,
  },
  {
    name: "a line that one has changed and the other removed",
    mine: plan.replace("Cups at nine.\n", ""),
    theirs: plan.replace("nine", "seven"),
    merged: undefined,
  },
])("$name: $merged", ({ base = plan, mine, theirs, merged }) => {
  // Same node, later admission: only then does the line merge run.
  const edit = { text: mine, ...versionOf({ ...saved, text: base }) };
  const newest = { ...saved, admissionId: "2", text: theirs };
  expect(mergeEdit(edit, newest)).toEqual(
    // What can't be merged stays as it was typed, beside the other version.
    merged === undefined ? { ...edit, isApart: true } : { text: merged, ...versionOf({ ...newest }) },
  );
});

test("a version that is still uploading takes nothing away, and what replaces it is never added to another text", () => {
  const edit = { text: `${plan}\nFire at four.\n`, ...versionOf({ ...saved, text: plan }) };
  const uploading = { ...saved, admissionId: "2", text: "", pending: true };
  // Merging with the empty text of a pending version would treat the whole file as deleted.
  expect(mergeEdit(edit, uploading)).toEqual(edit);
  // A pending version leaves no base behind, so this edit has nothing to compare with later and is
  // set apart, even though the newest text contains all of its lines.
  const replacing = { text: plan, ...versionOf(uploading) };
  const newest = { ...saved, admissionId: "3", text: `${plan}\nFire at four.\n` };
  expect(mergeEdit(replacing, newest)).toEqual({ ...replacing, isApart: true });
});

test("another file of the same name is no newer version", () => {
  const edit = { text: "Typed", ...versionOf({ ...saved, text: plan }) };
  // The node ids are compared before the texts, so it makes no difference that this one equals the
  // base.
  expect(mergeEdit(edit, { ...saved, nodeId: "other", text: plan })).toBeUndefined();
});
