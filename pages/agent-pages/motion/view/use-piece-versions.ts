import { useQuery } from "@tanstack/react-query";
import { useState } from "react";
import type { PresentedUi } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { pageHeadQuery } from "../data/page-head-query.ts";
import type { MotionNotes } from "../data/use-motion-notes.ts";
import { followedRevision, motionVersions, withPageHead } from "../data/versions.ts";

const lookAgainMs = 1000;

interface PieceVersionsOptions {
  readonly workspaceId: string;
  readonly path: string;
  readonly presented: readonly PresentedUi[];
  readonly notes: MotionNotes;
  /** The agent may change the page at any moment. */
  readonly isChanging: boolean;
}

/** The versions of a piece, and the one to show. */
export function usePieceVersions({ workspaceId, path, presented, notes, isChanging }: PieceVersionsOptions) {
  const told = motionVersions(notes.document, presented);
  const last = told.at(-1);
  const { data: head } = useQuery({
    ...pageHeadQuery(notes.source, workspaceId, path, last?.revision ?? ""),
    refetchInterval: isChanging && lookAgainMs,
  });
  const [followed, setFollowed] = useState("");
  const nowFollowed = followedRevision(followed, head ?? undefined, told);
  if (nowFollowed !== followed) setFollowed(nowFollowed);
  const versions = withPageHead(told, head ?? undefined);
  const newestRevision = nowFollowed || (last?.revision ?? "");

  const [chosenNumber, setChosen] = useState<number>();
  const newest = versions.at(-1);
  const chosen =
    chosenNumber === newest?.number ? undefined : versions.find(({ number }) => number === chosenNumber);
  return {
    versions,
    newest,
    /** The last version that the agent presented or that was restored; only such a one is exported. */
    lastTold: last,
    followed: nowFollowed,
    newestRevision,
    /** An older version, when one shows. */
    chosen,
    shown: chosen ?? newest,
    shownRevision: chosen?.revision ?? newestRevision,
    /** The newest without a number. */
    choose: setChosen,
  };
}

export type PieceVersions = ReturnType<typeof usePieceVersions>;
