/*
 * Checks with a table how a file's record and the end of its run decide which version publishedAs
 * asks for, or that it asks for none. Each row's record is built into a message, passed through
 * with the same path and fallback repository, and compared only on the facts that the row names.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { expect, test } from "vitest";
import { PresentedFileSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { publishedAs } from "./published-as.ts";

type Told = Omit<MessageInitShape<typeof PresentedFileSchema>, "$typeName">;

const ended = 60_000;

test.each<[string, Told | undefined, number, object | undefined]>([
  ["as it was saved", { published: true, revisionId: "r" }, ended, { revisionId: "r", newest: false }],
  [
    "as it was saved, also when another took its place",
    { published: true, revisionId: "r", replaced: true },
    ended,
    { revisionId: "r", newest: false },
  ],
  ["as it is now, when only that is left", { replaced: true }, ended, { newest: true }],
  ["not at all while it is on its way", { uploading: true }, ended, undefined],
  [
    "as it was soon after the end, without a record",
    undefined,
    ended,
    { revisionId: "", publishedAt: ended, graceMs: 10_000, newest: false },
  ],
  ["not at all before the records are known", undefined, 0, undefined],
  ["from where the record says", { replaced: true, repositoryId: "space" }, 0, { repositoryId: "space" }],
])("a file of a run is read %s", (_name, record, endedAt, expected) => {
  const made = { path: "/a.png", repositoryId: "own", endedAt };
  const read = publishedAs(record && create(PresentedFileSchema, record), made);
  // A row lists only the facts it cares about, and the others are dropped here. Where it expects
  // undefined all are kept, so an unwanted result fails with its full content.
  const facts = read && Object.entries(read).filter(([name]) => name in (expected ?? read));
  expect(facts && Object.fromEntries(facts)).toEqual(expected);
});
