/*
 * Plans moves from paths alone and carries them out as a single commit. To carry them out, it
 * looks up the target folders and the moved nodes, builds one edit for each move, and commits the
 * edits under a text that stands for the whole operation. Only when the commit fails over a taken
 * name are the targets looked up, to word the error.
 */
import { NodeKind } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import { isAlreadyExists, WordedError } from "~/pages/api/errors.ts";
import type { RepositorySource } from "./branches.ts";
import type { FileEdit } from "./edits.ts";
import { isUnder, type Move } from "./moved-paths.ts";
import { findNode, nodeOf, resolveNode } from "./nodes.ts";
import { baseName, joinPath, parentPath } from "./path-names.ts";
import { retryOnRetryAfter } from "./retries.ts";
import { isSkillFolderPath, isSkillManifestPath, skillOfPath } from "./skill-paths.ts";
import { commitPrepared, finishUnanswered } from "./unanswered.ts";
import { namesText } from "./uploads.ts";

/** Looking up more names than these would be too many calls. */
const mostAsked = 50;

/** Moves all of them together, or none. A new name in the same folder is a move, too. */
export async function moveEntries(source: RepositorySource, moves: readonly Move[]): Promise<void> {
  // Each target folder appears once, so ten files going into one folder need one folder lookup.
  const folders = [...new Set(moves.map(({ to }) => parentPath(to)))];
  const wanted = `move ${JSON.stringify(moves.map(({ from, to }) => [from, to]))}`;
  const message = moveMessage(moves, folders);
  let edits: readonly FileEdit[];
  try {
    // Once a move went through, its old path may lead nowhere, so a failure here doesn't prove
    // that nothing was moved.
    edits = await retryOnRetryAfter(() => editsOf(source, moves, folders));
  } catch (error) {
    // An earlier try whose answer got lost may have moved them already.
    if (await finishUnanswered(source, wanted)) return;
    throw error;
  }
  await commitPrepared(source, wanted, message, edits).catch(async (cause: unknown) => {
    throw isAlreadyExists(cause) ? new WordedError(await takenText(source, moves), { cause }) : cause;
  });
}

async function editsOf(
  source: RepositorySource,
  moves: readonly Move[],
  folders: readonly string[],
): Promise<readonly FileEdit[]> {
  // An id wins over the path, since another file may lie at that path by now. Both lists keep the
  // order of their input, which the edits below rely on.
  const [targets, nodes] = await Promise.all([
    Promise.all(folders.map((folder) => resolveNode(source, folder))),
    Promise.all(
      moves.map(({ from, nodeId }) => (nodeId ? nodeOf(source, nodeId) : resolveNode(source, from))),
    ),
  ]);
  if (targets.some(({ kind }) => kind !== NodeKind.DIRECTORY)) throw new WordedError("Choose a folder.");
  return moves.map(({ to }, index): FileEdit => {
    const { nodeId, parentNodeId, name } = nodes[index]!;
    // Always found, because `folders` was made from the parents of these same moves.
    const folder = targets[folders.indexOf(parentPath(to))]!;
    return {
      edit: {
        case: "move",
        value: {
          node: { ref: { case: "nodeId", value: nodeId } },
          fromParentId: parentNodeId,
          fromName: name,
          toParent: { ref: { case: "nodeId", value: folder.nodeId } },
          toName: baseName(to),
        },
      },
    };
  });
}

/** What moves when the paths go into a folder: nothing that is there already, must stay, or would hold itself. */
export function planMoveInto(paths: readonly string[], folder: string): readonly Move[] {
  // A single path that is the folder or holds it cancels the whole plan: "/a" and "/c" into "/a/b"
  // moves neither.
  if (paths.some((path) => isUnder(folder, path))) return [];
  const isInSkill = skillOfPath(folder) !== undefined;
  return paths
    .filter(
      (path) =>
        parentPath(path) !== folder && !isSkillManifestPath(path) && !(isInSkill && isSkillFolderPath(path)),
    )
    .map((from) => ({ from, to: joinPath(folder, baseName(from)) }));
}

/** The service tells only that a name is taken, not which one. */
async function takenText(source: RepositorySource, moves: readonly Move[]): Promise<string> {
  // Of 60 moves, only the first 50 names are looked up, and `names` and `moves` share their
  // indexes.
  const names = moves.slice(0, mostAsked).map(({ to }) => baseName(to));
  if (moves.length === 1) return `There’s already something called ${names[0]} there.`;
  // A lookup that fails counts as finding nothing, so only names seen to be taken are listed; with
  // none, the general sentence is used.
  const found = await Promise.all(
    names.map((_, index) => findNode(source, moves[index]!.to).catch(() => undefined)),
  );
  const taken = names.filter((_, index) => found[index]);
  return taken.length > 0
    ? `Nothing was moved. Names already taken there: ${namesText(taken)}.`
    : "Nothing was moved: something there has one of these names already.";
}

/**
 * Three files into "/Old" give "Move 3 items to /Old"; with several target folders, none is named.
 */
function moveMessage(moves: readonly Move[], folders: readonly string[]): string {
  const [first] = moves;
  if (first && moves.length === 1) return `Move ${first.from} to ${first.to}`;
  return `Move ${moves.length} items${folders.length === 1 ? ` to ${folders[0]}` : ""}`;
}
