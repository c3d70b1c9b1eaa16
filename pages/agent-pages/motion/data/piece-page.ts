import { WordedError } from "~/pages/api/errors.ts";
import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { digestOf } from "~/pages/repositories/digest.ts";
import { openReadByPath } from "~/pages/repositories/open-read.ts";
import { selectorOf } from "~/pages/repositories/selectors.ts";

const digests = new Map<string, Promise<string>>();

/** The page of a piece as it was at a revision. */
export async function readPiecePage(
  source: RepositorySource,
  path: string,
  revision: string,
  signal?: AbortSignal,
): Promise<ArrayBuffer> {
  const selector = selectorOf(source, revision);
  const page = normalizeWorkspacePath(path);
  const { downloadUrl } = await openReadByPath(source.repository, selector, page, signal);
  const answer = await fetch(downloadUrl, { credentials: "omit", redirect: "error", signal });
  if (!answer.ok) throw new WordedError("This version couldn’t be read.");
  return answer.arrayBuffer();
}

/** The SHA-256 of that page, worked out once. */
export function pieceDigest(source: RepositorySource, path: string, revision: string): Promise<string> {
  const key = `${source.repository.repoId}:${path}@${revision}`;
  const known = digests.get(key);
  if (known) return known;
  const digest = readPiecePage(source, path, revision).then(digestOf);
  digests.set(key, digest);
  digest.catch(() => digests.delete(key));
  return digest;
}
