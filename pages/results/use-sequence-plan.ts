import { useQuery } from "@tanstack/react-query";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { fetchBytes, untilRead } from "~/pages/repositories/open-read.ts";
import { type PublishedAs, runGraceMs } from "~/pages/repositories/revisions/published-as.ts";
import { usePublishedFile } from "~/pages/repositories/revisions/published-file.ts";
import { parseSequencePlan, planPathOf, type SequencePlan } from "./sequence-plan.ts";

/** The plan of a sequence's video, as it was when the video was shown; nothing while it isn't known, or for good. */
export function useSequencePlan(
  workspaceId: string,
  video: PublishedAs | undefined,
): SequencePlan | undefined {
  const path = video && planPathOf(video.path);
  const { file } = usePublishedFile(workspaceId, path ? { ...video, path, graceMs: runGraceMs } : undefined);
  const { data } = useQuery({
    queryKey: queryKeys.files(workspaceId, "path", path, `sequence:${file?.contentId ?? ""}`),
    queryFn: async ({ signal }) =>
      parseSequencePlan(await (await fetchBytes(file!.url, path!, signal)).json()) ?? null,
    enabled: file !== undefined,
    staleTime: Infinity,
    ...untilRead,
  });
  return data ?? undefined;
}
