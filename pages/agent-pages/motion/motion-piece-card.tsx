import { useQuery } from "@tanstack/react-query";
import type { ComponentProps } from "react";
import type { PresentedUi } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { WorkResultReference } from "~/pages/ui/card.tsx";
import { VideoIcon } from "~/pages/ui/icons.tsx";
import { type StoryboardSheet, storyboardQuery } from "./data/storyboard-query.ts";
import { posterMoment, sheetSize, stillAt } from "./data/storyboard.ts";
import { useMotionNotes } from "./data/use-motion-notes.ts";
import { motionVersions } from "./data/versions.ts";

interface MotionPieceCardProps extends Omit<ComponentProps<typeof WorkResultReference>, "thumb" | "facts"> {
  readonly workspaceId: string;
  readonly path: string;
  /** Its versions, the oldest first. */
  readonly presented: readonly PresentedUi[];
}

/** A motion piece, to be opened beside the chat. */
export function MotionPieceCard({ workspaceId, path, presented, ...rest }: MotionPieceCardProps) {
  const newest = presented.at(-1)?.revisionId ?? "";
  const { document, source } = useMotionNotes(workspaceId, path, newest);
  const version = motionVersions(document, presented).at(-1);
  const { data: storyboard } = useQuery(storyboardQuery(source, path, version?.revision ?? newest));
  return (
    <WorkResultReference
      thumb={storyboard ? <Still storyboard={storyboard} /> : <VideoIcon aria-hidden />}
      facts={["Motion", `v${version?.number ?? 1}`]}
      {...rest}
    />
  );
}

const thumbWidth = 72;
const thumbHeight = 54;

/** One still of the piece, as large as its place. */
function Still({ storyboard }: { readonly storyboard: StoryboardSheet }) {
  const { cell, duration, url } = storyboard;
  const scale = Math.max(thumbWidth / cell.w, thumbHeight / cell.h);
  const { x, y } = stillAt(storyboard, posterMoment(duration));
  const sheet = sheetSize(storyboard);
  return (
    <span
      className="absolute top-1/2 left-1/2 -translate-1/2 bg-no-repeat"
      style={{
        width: cell.w * scale,
        height: cell.h * scale,
        backgroundImage: `url("${url}")`,
        backgroundSize: `${sheet.w * scale}px ${sheet.h * scale}px`,
        backgroundPosition: `${-x * scale}px ${-y * scale}px`,
      }}
    />
  );
}
