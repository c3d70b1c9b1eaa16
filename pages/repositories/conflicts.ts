/*
 * Lists the conflicts of a file and settles them by sending the service one choice per conflict,
 * all in a single request. Versions are addressed by their index in the alternatives, so an index
 * is only valid for the conflict object it was chosen from. When both versions are to stay, a free
 * name for the copy is looked up before the request is sent. Failures with a known meaning become
 * worded errors, and others pass through unchanged.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { listedAtOnce, longestFileNameBytes } from "~/packages/agreed/limits.ts";
import type { EditResult } from "~/packages/api/gen/zumo/zmfs/v1/edit_pb.ts";
import type { Conflict } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import { versionClient } from "~/pages/api/clients/version.ts";
import { WordedError } from "~/pages/api/errors.ts";
import { allPages } from "./all-pages.ts";
import type { RepositorySource } from "./branches.ts";
import { findNode } from "./nodes.ts";
import { joinPath } from "./path-names.ts";
import { withRetryRequest } from "./retries.ts";
import { branchSelector } from "./selectors.ts";

/** Which version of a file stays; all versions are named by their place in the conflict. */
interface Settlement {
  readonly conflict: Conflict;
  readonly keep: number;
}

interface Resolution extends Settlement {
  /** Saved beside the one that stays. */
  readonly copy?: number | undefined;
  /** Where the copy goes. */
  readonly folder: string;
  /** Conflicts that are settled together with this one, or not at all. */
  readonly also?: readonly Settlement[];
}

/** The choice would remove a file that has conflicts of its own. */
export class LinkedConflictError extends WordedError {
  /**
   * Ids of the versions that stand in the way, without duplicates, so that a caller can lead
   * people to them.
   */
  readonly nodeIds: readonly string[];

  constructor(nodeIds: readonly string[], cause: unknown) {
    super("This removes another version that has conflicts of its own.", { cause });
    this.nodeIds = nodeIds;
  }
}

const mostCopies = 100;

export async function listConflicts(
  source: RepositorySource,
  nodeId: string,
  signal?: AbortSignal,
): Promise<readonly Conflict[]> {
  const { repository } = source;
  const selector = branchSelector(source);
  return allPages(
    (pageToken) =>
      versionClient.getConflicts(
        { repository, selector, nodeId, pageSize: listedAtOnce, pageToken },
        { signal },
      ),
    ({ conflicts }) => conflicts,
  );
}

export async function resolveConflict(
  source: RepositorySource,
  { conflict, keep, copy, folder, also = [] }: Resolution,
): Promise<EditResult> {
  const { repository, branchId } = source;
  const { conflictId, alternatives } = conflict;
  // A deletion has no name, so the file goes by that of another version.
  const named = alternatives[copy ?? keep]?.node ?? alternatives.find(({ node }) => node)?.node;
  const name = named?.name ?? "";
  // Compared with undefined because 0 is a valid index: the first alternative can be the copy.
  const keepBoth =
    copy === undefined
      ? undefined
      : { alternative: copy, name: await freeConflictName(source, folder, name) };
  const resolutions = [
    ...also.map((one) => ({ conflictId: one.conflict.conflictId, chooseAlternative: one.keep })),
    { conflictId, chooseAlternative: keep, keepBoth },
  ];
  const message = `Resolve conflict in ${name}`;
  const { result } = await withRetryRequest(repository, (request) =>
    versionClient.resolveConflicts({ repository, request, branchId, resolutions, message }),
  ).catch((cause: unknown) => {
    throw resolutionFailure(cause, conflict, keep);
  });
  if (!result) throw new Error("The service answered without a result.");
  return result;
}

/** "report.pdf" is copied as "report (conflict 1).pdf", cut where the file system would refuse it. */
export function conflictCopyName(name: string, number: number): string {
  // Only a dot after the first character starts an extension: "archive.tar.gz" splits into
  // "archive.tar" and ".gz", while ".env" is all base.
  const dot = name.lastIndexOf(".");
  const [base, extension] = dot > 0 ? [name.slice(0, dot), name.slice(dot)] : [name, ""];
  // Cutting goes by what a reader sees as one character, so an emoji joined from several code
  // points stays whole or goes whole.
  const characters = Array.from(new Intl.Segmenter().segment(base), ({ segment }) => segment);
  const nameOf = (): string => `${characters.join("")} (conflict ${number})${extension}`;
  // Only the base shrinks, since the number tells copies apart and the extension keeps the file
  // type. An empty base ends the loop at the latest.
  while (characters.length > 0 && isTooLong(nameOf())) characters.pop();
  return nameOf();
}

/**
 * Tries the numbers in turn, with one lookup each. Nothing reserves the name that is found, so
 * another file can still take it before the request arrives; resolutionFailure has words for a
 * name that exists already.
 */
async function freeConflictName(source: RepositorySource, folder: string, name: string): Promise<string> {
  for (let number = 1; number <= mostCopies; number++) {
    const copy = conflictCopyName(name, number);
    if (!(await findNode(source, joinPath(folder, copy)))) return copy;
  }
  throw new WordedError("This folder has too many conflict copies. Remove some and try again.");
}

function isTooLong(name: string): boolean {
  // UTF-8 never takes fewer bytes than a string has UTF-16 units, so the cheap first check settles
  // very long names without encoding them.
  return name.length > longestFileNameBytes || new TextEncoder().encode(name).length > longestFileNameBytes;
}

function resolutionFailure(cause: unknown, { nodeId, alternatives }: Conflict, keep: number): unknown {
  if (!(cause instanceof ConnectError)) return cause;
  switch (cause.code) {
    case Code.FailedPrecondition: {
      // The code alone doesn't say what was refused, so the start of the raw message decides.
      if (!cause.rawMessage.startsWith("CONTENT_CONFLICT")) return cause;
      // Undefined when a deletion is kept; then no version is spared below except the file itself.
      const kept = alternatives[keep]?.node?.nodeId;
      const others = alternatives.flatMap(({ node }) => node?.nodeId ?? []);
      // For file "a" with versions a, b and c, keeping b leaves only c as linked. If nothing is
      // left, the other conflicts are taken to be the file's own.
      const linked = new Set(others.filter((id) => id !== kept && id !== nodeId));
      return linked.size > 0
        ? new LinkedConflictError([...linked], cause)
        : new WordedError(
            "This removes the file, which has other conflicts. Resolve those first, then choose again.",
            {
              cause,
            },
          );
    }
    case Code.AlreadyExists:
      return new WordedError("Another file here already has that name. Rename it and try again.", { cause });
    case Code.NotFound:
      return new WordedError("Someone else resolved this conflict. The list shows what remains.", { cause });
    default:
      return cause;
  }
}
