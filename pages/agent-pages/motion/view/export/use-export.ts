/*
 * Takes a version from the wish to export it to a playable file. Starting one copies the page of
 * that revision to a snapshot, puts a queued record into the shared notes and only then asks the
 * agent to render. From there on the notes lead: the queued record decides which session is
 * followed for frames, installation and questions to the person. A record that stays queued while
 * the session is idle is marked as failed after a time limit. The moment of the request, "at",
 * identifies a render in all these steps.
 */
import { useMutation } from "@tanstack/react-query";
import { use, useEffect, useEffectEvent, useState } from "react";
import { StepKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { isAlreadyExists } from "~/pages/api/errors.ts";
import { motionPieceFolder } from "~/pages/base/piece-paths.ts";
import { writeTextFile } from "~/pages/repositories/write-text-file.ts";
import { runningRenderCall, useRenderFrames } from "~/pages/threads/processes/render-frames.tsx";
import { useProcessTail } from "~/pages/threads/processes/use-process-tail.ts";
import { SessionClientContext } from "~/pages/threads/session-client.ts";
import { useThread } from "~/pages/threads/thread.ts";
import { type MotionRender, withRecord } from "../../data/notes-document.ts";
import { readPiecePage } from "../../data/piece-page.ts";
import { type AskedPiece, askToRender, snapshotPathOf } from "../../data/requests.ts";
import type { NotesFile } from "../../data/use-motion-notes.ts";
import type { MotionVersion } from "../../data/versions.ts";
import { endPieceFailure, tellPieceFailure } from "../motion-toast.ts";
import type { PieceSessions } from "../use-piece-sessions.ts";
import { failAbandonedRender, noteRenderAsk } from "./abandoned-render.ts";
import { useVideoDownload } from "./use-video-download.ts";

interface ExportOptions {
  readonly piece: AskedPiece;
  readonly notes: NotesFile;
  readonly sessions: PieceSessions;
  readonly author: string;
}

/**
 * One limit for reading the page and writing the snapshot together; the notes and the request to
 * the agent don't fall under it.
 */
const snapshotLimitMs = 60_000;
const startWithinMs = 20_000;

/** Makes videos of versions, through the agent, and follows how far they are. */
export function useExport({ piece, notes, sessions, author }: ExportOptions) {
  const { workspaceId, sessionId, path } = piece;
  const client = use(SessionClientContext);
  const { renders } = notes.document;
  const queued = renders.find(({ state }) => state === "queued");
  // A working task goes before the session of the piece itself. With nothing queued the id is
  // empty, and so are both calls below.
  const renderSessionId = queued ? sessions.workingTaskId || sessionId : "";
  const { entries } = useThread(workspaceId, renderSessionId, renderSessionId === sessionId);
  const renderCall = queued ? runningRenderCall(entries) : "";
  const installCall = queued ? runningRenderCall(entries, StepKind.RUNTIME) : "";
  const installation = { workspaceId, sessionId: renderSessionId, processId: installCall };
  // Before the person has agreed, the call has no output, and nothing is being installed.
  const isInstalling = useProcessTail(installation) !== "" && !sessions.needsInstall;
  const frames = useRenderFrames({ workspaceId, sessionId: renderSessionId, processId: renderCall });

  const start = useMutation({
    mutationFn: async ({
      version,
      install,
    }: {
      readonly version: MotionVersion;
      readonly install: boolean;
    }) => {
      // The order matters: the snapshot is in place before the record, and the record before the
      // request. Should the request fail, the record stays queued, and the time limit below ends
      // it.
      const source = notes.needSource();
      const { number, revision } = version;
      const signal = AbortSignal.timeout(snapshotLimitMs);
      const page = new TextDecoder().decode(await readPiecePage(source, path, revision, signal));
      const snapshot = `/${snapshotPathOf(motionPieceFolder(path), number)}`;
      await writeTextFile(source, snapshot, page, undefined, { signal }).catch((error: unknown) => {
        // Somebody else has just exported this version, and put the same page there.
        if (!isAlreadyExists(error)) throw error;
      });
      // Serves as the key of this render from here on, in the notes as well as in what is
      // remembered about the renderer.
      const at = new Date().toISOString();
      const render: MotionRender = { v: number, revision, by: author, at, state: "queued" };
      // The change decides on the notes it is given, not on those last drawn. A record with this
      // same moment doesn't count as somebody else's, so the change doesn't give way to itself if
      // it meets its own record.
      const { renders: all } = await notes.change((document) =>
        // When somebody else has begun an export meanwhile, that one goes on and this one doesn't start.
        document.renders.some((one) => one["state"] === "queued" && one["at"] !== at)
          ? document
          : { ...document, renders: withRecord(document.renders, render) },
      );
      // The record is missing when another export was already queued. Then the agent isn't asked,
      // and the start still ends without an error.
      if (all.some((one) => one.at === at)) await askToRender(client, piece, number, install);
    },
    onSuccess: endPieceFailure,
    onError: (error) => tellPieceFailure(error, "Couldn’t start the render"),
  });

  const queuedAt = queued?.at;
  // Remembered while it is so, because the flags may have changed back by the time the render is
  // given up, and the reason depends on whether an installation was asked for and ever began.
  useEffect(() => {
    if (queuedAt) noteRenderAsk(queuedAt, sessions.needsInstall, isInstalling);
  }, [queuedAt, sessions.needsInstall, isInstalling]);
  // Uses the notes of the latest drawing without being a dependency of the timer, so a change in
  // the notes alone doesn't begin the wait again. The record is checked once more when the
  // correction is applied, and one that is no longer queued is left alone.
  const giveUp = useEffectEvent((at: string) => {
    notes.correct((document) => failAbandonedRender(document, at)).catch(console.error);
  });
  // A pending start doesn't count as abandoned: its record is queued before the agent has been
  // asked, so the session can still be idle.
  const isAbandoned = queuedAt !== undefined && sessions.isIdle && !start.isPending;
  useEffect(() => {
    if (!isAbandoned) return undefined;
    // Where a clock was ahead, it was asked for at a moment that is yet to come.
    const passedMs = Math.max(0, Date.now() - Date.parse(queuedAt));
    // Counted from the request: one made 5 seconds ago has 15 left, and one made a minute ago is
    // given up at once. When the session gets busy or the record changes, the cleanup drops the
    // timer.
    const timer = setTimeout(() => giveUp(queuedAt), Math.max(0, startWithinMs - passedMs));
    return () => clearTimeout(timer);
  }, [isAbandoned, queuedAt]);

  const download = useVideoDownload(notes.source);
  const [isAsking, setAsking] = useState(false);
  return {
    queued,
    isBusy: queued !== undefined || start.isPending,
    isStarting: start.isPending,
    last: renders.at(-1),
    videos: finishedVideos(renders),
    frames: queued && frames,
    /** The renderer is being installed: the process that does it, and where. */
    install: installCall && !sessions.needsInstall ? installation : undefined,
    needsPerson: queued !== undefined && (sessions.needsInstall || sessions.needsPerson),
    needsInstall: sessions.needsInstall,
    computer: sessions.computer,
    isAsking,
    setAsking,
    // Installing has to be asked for explicitly; an ordinary export leaves it false.
    start: (version: MotionVersion, install = false) => start.mutate({ version, install }),
    download: ({ path: file }: FinishedRender) => download(file),
  };
}

export type Export = ReturnType<typeof useExport>;

/** A finished render, whose video can be played. */
export type FinishedRender = MotionRender & { readonly path: string };

/** One for each file, the newest last: a version that is exported again has one video. */
function finishedVideos(renders: readonly MotionRender[]): readonly FinishedRender[] {
  // A render without a path has nothing to play, even if it is marked as done.
  const done = renders.filter((one): one is FinishedRender => one.state === "done" && Boolean(one.path));
  // Keeps a render only if no later one has the same path: files a, b, a leave b and the second a.
  return done.filter((one, index) => !done.slice(index + 1).some(({ path }) => path === one.path));
}
