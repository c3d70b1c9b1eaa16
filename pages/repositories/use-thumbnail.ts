import { useQuery } from "@tanstack/react-query";
import { useEffect } from "react";
import { followRepository } from "~/pages/api/follow-repository.ts";
import { failureOf, untilAnswered } from "~/pages/api/repeat.ts";
import type { Repository } from "./branches.ts";
import { thumbnailQuery } from "./thumbnail-query.ts";

/** What the service has made of a content to look at; while it still works on it, this waits for the news. */
export function useThumbnail({ workspaceId, repoId }: Repository, contentId: string) {
  const reading = useQuery({
    ...thumbnailQuery({ workspaceId, repoId }, contentId),
    ...untilAnswered,
  });
  const { data, refetch } = reading;
  const isPending = data?.pending === true;
  useEffect(() => {
    if (!isPending) return undefined;
    const end = new AbortController();
    const lookAgain = () => void refetch();
    followRepository({ workspaceId, repoId }, end.signal, {
      changed: () => {},
      live: () => {},
      thumbnails: lookAgain,
      caughtUp: lookAgain,
    });
    return () => end.abort();
  }, [workspaceId, repoId, isPending, refetch]);
  return { data, hasFailed: failureOf(reading) !== null };
}
