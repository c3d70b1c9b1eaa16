import { useQuery } from "@tanstack/react-query";
import { useEffect, useEffectEvent, useState } from "react";
import type { PresentedUi } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import type { MotionRender } from "../data/notes-document.ts";
import { pageHeadQuery } from "../data/page-head-query.ts";
import { useMotionPieceVersion } from "../data/piece-version.ts";
import type { NotesFile } from "../data/use-motion-notes.ts";
import { followedRevision, motionVersions, withPageHead } from "../data/versions.ts";
import type { FinishedRender } from "./export/use-export.ts";
import { changeView, isWatched, type PieceView, type ViewChange } from "./piece-view.ts";
import { useRestore } from "./use-restore.ts";

const lookAgainMs = 1000;

interface PieceViewOptions {
  readonly workspaceId: string;
  readonly path: string;
  readonly presented: readonly PresentedUi[];
  readonly file: NotesFile;
  readonly author: string;
  /** How the person left the piece. */
  readonly start: PieceView;
  /** The export under way. */
  readonly render: MotionRender | undefined;
  /** Frames of it have been rendered. */
  readonly isRendering: boolean;
  /** The finished exports. A later one of the same version takes the place of the earlier one. */
  readonly videos: readonly FinishedRender[];
  /** The agent may change the page at any moment. */
  readonly isChanging: boolean;
  /** The revision that somebody asked to see; empty for the newest. */
  readonly openAt: string;
  /** Tells which revision the person chose; empty for the newest. */
  readonly onShow: (revision: string) => void;
}

/** What shows of a piece: which version or video, and whether it is being edited. */
export function usePieceView(options: PieceViewOptions) {
  const { workspaceId, path, presented, file, author, start, render, openAt, onShow } = options;
  const presentedVersions = motionVersions(file.document, presented);
  const last = presentedVersions.at(-1);
  const { data: head } = useQuery({
    ...pageHeadQuery(file.source, workspaceId, path, last?.revision ?? ""),
    refetchInterval: options.isChanging && lookAgainMs,
  });
  const [known, setFollowed] = useState("");
  const followed = followedRevision(known, head ?? undefined, presentedVersions);
  if (followed !== known) setFollowed(followed);
  const versions = withPageHead(presentedVersions, head ?? undefined);
  const newest = versions.at(-1);
  const newestRevision = followed || (last?.revision ?? "");

  const [view, setView] = useState(start);
  const shownVideo = options.videos.find(({ at }) => at === view.video);
  if (view.video && !shownVideo) setView({ ...view, video: undefined });
  const change = (step: ViewChange): void =>
    setView((before) => changeView(before, step, versions, render?.at));
  const versionOf = (number: number | undefined) => versions.find((one) => one.number === number);

  // The panel hears which revision was picked and hands it back as `openAt`: only another value is a wish.
  const picked = view.video ? "" : (versionOf(view.version)?.revision ?? "");
  const [told, setTold] = useState("");
  if (picked !== told) setTold(picked);
  const tell = useEffectEvent((revision: string) => {
    if (file.isLoaded && revision !== openAt) onShow(revision);
  });
  useEffect(() => tell(picked), [picked]);

  // A link, or a card in the chat, may ask for a version. It waits until the versions are known.
  const [asked, setAsked] = useState("");
  if (file.isLoaded && openAt !== asked) {
    setAsked(openAt);
    if (openAt !== told)
      change({ type: "ask", version: versions.find(({ revision }) => revision === openAt)?.number });
  }
  const [wanted, clearWanted] = useMotionPieceVersion(workspaceId, path);
  const [taken, setTaken] = useState<number>();
  if (file.isLoaded && wanted !== taken) {
    setTaken(wanted);
    if (wanted !== undefined) change({ type: "ask", version: wanted });
  }
  const clear = useEffectEvent(clearWanted);
  useEffect(() => {
    if (taken !== undefined) clear();
  }, [taken]);

  const restore = useRestore({
    path,
    presented,
    notes: file,
    newestRevision,
    author,
    onRestored: () => change({ type: "restored" }),
  });
  const isWatching = isWatched(view, render);
  const rendered = versions.findLast(({ revision }) => revision === render?.revision);
  const shown = (isWatching && options.isRendering ? rendered : versionOf(view.version)) ?? newest;
  const older = shown === newest ? undefined : shown;
  return {
    ...view,
    change,
    versions,
    newest,
    /** The last version that the agent presented or that was restored; only such a one is exported. */
    lastTold: last,
    /** The unpresented state of the page that is the newest; empty for none. */
    followed,
    newestRevision,
    shown,
    /** What shows when it isn't the newest. */
    older,
    shownRevision: older?.revision ?? newestRevision,
    /** The finished export in front of the piece. */
    shownVideo,
    isWatching,
    restore,
  };
}

export type ShownView = ReturnType<typeof usePieceView>;
