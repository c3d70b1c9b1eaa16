import "~/pages/api/testing/engine.ts";
import { create } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, renderHook } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { PresentedUiSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { openFiles } from "~/pages/repositories/testing/open-files.ts";
import { readTextFile } from "~/pages/repositories/text-file.ts";
import { writeTextFile } from "~/pages/repositories/write-text-file.ts";
import { testCloud } from "~/stand-ins/cloud/testing/cloud.ts";
import { drawableNotes, type MotionNotesDocument } from "../data/notes-document.ts";
import { readPageHead } from "../data/page-head-query.ts";
import type { NotesFile } from "../data/use-motion-notes.ts";
import { motionVersions } from "../data/versions.ts";
import { noProgress } from "./note-progress.ts";
import { showNotes } from "./shown-notes.ts";
import { useRestore } from "./use-restore.ts";

const cloud = testCloud();
const path = "/motion/teaser/index.html";

test("a restore from a Mac whose clock is ahead comes before the agent's next version, and after the notes", async () => {
  const source = await openFiles(cloud.origin);
  const present = async (text: string) => {
    cloud.pass(60_000);
    await writeTextFile(source, path, text);
    const { revision, atMs } = (await readPageHead(source, path))!;
    return create(PresentedUiSchema, { revisionId: revision, presentedAt: timestampFromMs(atMs) });
  };
  const presented = [await present("Slow"), await present("Quiet")];
  const [first] = motionVersions({ restores: [] }, presented);
  vi.useFakeTimers({ toFake: ["Date"], now: cloud.cloud.now() + 3_600_000 });
  const sent = new Date().toISOString();
  const note = { id: "a", by: "Maya", at: sent, sent, batch: 1, kind: "piece", t: 0, text: "Softer" };
  let document: MotionNotesDocument = { notes: [{ ...note, status: "done" }], restores: [], renders: [] };
  const change: NotesFile["change"] = async (apply) => drawableNotes((document = apply(document)));
  const notes = { change, correct: change, needSource: () => source } as NotesFile;
  const { result } = renderHook(
    () =>
      useRestore({
        path,
        presented,
        notes,
        newestRevision: presented[1]!.revisionId,
        author: "Maya",
        onRestored: () => undefined,
      }),
    {
      wrapper: ({ children }) => (
        <QueryClientProvider client={new QueryClient()}>{children}</QueryClientProvider>
      ),
    },
  );
  await act(() => result.current.mutateAsync(first!));
  expect((await readTextFile(source, path))?.text).toBe("Slow");
  const drawn = drawableNotes(document);
  expect(showNotes(drawn, noProgress).earlier).toHaveLength(1);
  const versions = motionVersions(drawn, [...presented, await present("Loud")]);
  expect(versions.map(({ by }) => by)).toEqual(["Zumo", "Zumo", "Maya", "Zumo"]);
});
