/*
 * Tests two ways in which an export can go wrong: the request to the agent fails, or nobody takes
 * up the queued render. The hook runs with a query client, a partial session client and the
 * toaster around it, so failures can be read from the toasts on the page. The first test reads and
 * writes real files in the test cloud, while the second controls the clock and needs no files.
 */
import "~/pages/api/testing/engine.ts";
import { Code, ConnectError } from "@connectrpc/connect";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, renderHook, screen, waitFor } from "@testing-library/react";
import type { ReactNode } from "react";
import { expect, test, vi } from "vitest";
import { listNodeHistory } from "~/pages/repositories/history.ts";
import { openFiles } from "~/pages/repositories/testing/open-files.ts";
import { writeTextFile } from "~/pages/repositories/write-text-file.ts";
import { type SessionClient, SessionClientContext } from "~/pages/threads/session-client.ts";
import { Toaster } from "~/pages/ui/toast.tsx";
import { testCloud } from "~/stand-ins/cloud/testing/cloud.ts";
import { drawableNotes, emptyMotionNotes, type MotionRender } from "../../data/notes-document.ts";
import type { NotesFile } from "../../data/use-motion-notes.ts";
import type { PieceSessions } from "../use-piece-sessions.ts";
import { useExport } from "./use-export.ts";

const cloud = testCloud();
const path = "/motion/teaser/index.html";

/**
 * Runs the hook with only the parts of the notes and the client that a test hands in; the casts
 * hide the rest from type checking. The hook's one prop is whether the session is idle. It starts
 * as false, and a test switches it with rerender.
 */
function open(notes: Partial<NotesFile>, client: Partial<SessionClient>) {
  const cache = new QueryClient();
  const piece = { workspaceId: "w", sessionId: "s", path, title: "Teaser" };
  const document = drawableNotes(emptyMotionNotes);
  return renderHook(
    (isIdle: boolean) =>
      useExport({
        piece,
        notes: { document, ...notes } as NotesFile,
        sessions: { isIdle, workingTaskId: "" } as PieceSessions,
        author: "Maya",
      }),
    {
      initialProps: false,
      wrapper: ({ children }: { readonly children: ReactNode }) => (
        <QueryClientProvider client={cache}>
          <SessionClientContext value={client as SessionClient}>{children}</SessionClientContext>
          <Toaster />
        </QueryClientProvider>
      ),
    },
  );
}

// The last value is how many toasts are expected. A refusal is told once. A lost answer is not
// told, because the render may well have been asked for.
test.each([
  ["was refused", new ConnectError("Not today", Code.PermissionDenied, { "x-request-id": "1" }), 1],
  ["went out, and only its answer got lost", new ConnectError("lost", Code.Unavailable), 0],
])("a render whose request %s", async (_case, failure, told) => {
  const source = await openFiles(cloud.origin);
  await writeTextFile(source, path, "<h1>Slow mornings</h1>");
  // The hook reads the page at this revision before it asks for anything, so the revision has to
  // be one that the cloud knows.
  const [{ revisionId } = { revisionId: "" }] = (await listNodeHistory(source, path, "")).revisions;
  const sendMessage = vi.fn<SessionClient["sendMessage"]>(() => Promise.reject(failure));
  // Applies the change to empty notes and returns the outcome. The new record is therefore in it,
  // which the hook checks before it sends the message.
  const change: NotesFile["change"] = (apply) => Promise.resolve(drawableNotes(apply(emptyMotionNotes)));
  const { result } = open({ change, needSource: () => source }, { sendMessage });
  act(() => result.current.start({ number: 1, revision: revisionId, at: "", by: "Zumo" }));
  await waitFor(() => expect(sendMessage).toHaveBeenCalledOnce());
  // The toasts are counted only after the start has settled. Otherwise the case that expects none
  // would pass before a toast had the chance to appear.
  await waitFor(() => expect(result.current.isStarting).toBe(false));
  expect(screen.queryAllByText(/^Couldn’t start the render/, { selector: ".toast *" })).toHaveLength(told);
});

test("an export that nobody works on is given up after 20 seconds, also one from a clock that was ahead", async () => {
  // Only the clock and the timeouts are faked, as these are what the hook measures the wait with;
  // promises go on as usual.
  vi.useFakeTimers({ toFake: ["Date", "setTimeout", "clearTimeout"] });
  // One day ahead. Counted as it stands, the time passed would be negative and the wait would last
  // more than a day.
  const at = new Date(Date.now() + 86_400_000).toISOString();
  const render: MotionRender = { v: 1, revision: "", by: "Maya", at, state: "queued" };
  // Applies the correction to notes that hold the same queued render, so that the test can look at
  // the record that comes out.
  const correct = vi.fn<NotesFile["correct"]>(async (apply) =>
    drawableNotes(apply({ ...emptyMotionNotes, renders: [{ ...render }] })),
  );
  const document = { notes: [], restores: [], renders: [render] };
  // Never answers, so nothing from the session can influence the outcome.
  const watchSession = vi.fn<SessionClient["watchSession"]>(() => new Promise(() => {}) as never);
  const { rerender } = open({ document, correct }, { watchSession });
  // The session isn't idle yet, so no time limit runs, however long this takes.
  act(() => void vi.advanceTimersByTime(60_000));
  expect(correct).not.toHaveBeenCalled();
  // Becoming idle starts the wait. The moment in the future counts as 0 ms passed, which leaves
  // the full 20 seconds: nothing happens after 19, and the correction comes with the next one.
  rerender(true);
  act(() => void vi.advanceTimersByTime(19_000));
  expect(correct).not.toHaveBeenCalled();
  act(() => void vi.advanceTimersByTime(1000));
  // The installation was never asked for in this test, so the reason is the general one.
  const { renders } = await correct.mock.results[0]!.value;
  expect(renders[0]).toMatchObject({ state: "failed", reason: "It stopped before it finished." });
});
