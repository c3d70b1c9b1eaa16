import { newestOf } from "./published-as.ts";
import { usePublishedFile } from "./published-file.ts";

/**
 * A file as it is now. One that isn't there yet, because it is still being made or uploaded, is looked for
 * again as often as told; then it is gone.
 */
export function useFileAtPath(workspaceId: string, repositoryId: string, path: string, retries = 0) {
  const published = usePublishedFile(workspaceId, newestOf(repositoryId, path), { retries });
  const { state, file, reason } = published;
  const gone = path === "" || state === "missing" || state === "failed";
  return { file, gone, reason, retry: state === "failed" ? published.retry : undefined };
}
