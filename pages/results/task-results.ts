import { groupBy } from "~/pages/base/group-by.ts";
import { piecePageOfRender } from "~/pages/base/piece-paths.ts";
import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import { parentPath } from "~/pages/repositories/path-names.ts";
import { resultKind } from "~/pages/threads/work/result-kind.ts";
import { sequenceCutOf } from "~/pages/threads/work/sequence-cut.ts";
import type { WorkItem } from "~/pages/threads/work/work-items.ts";

/** Something that a task made, as people look through it. */
export interface TaskResult extends WorkItem {
  /** A picture that the agent took to check its work, shown because somebody asked for it. */
  readonly check?: boolean;
  /** A later result has the same path. */
  readonly earlier?: boolean;
  /** The draft whose picture stands for it. */
  readonly poster?: WorkItem | undefined;
}

/**
 * Puts what a task made in the order in which people look through it: turn by turn, each edit after what it was
 * made from, and what the agent showed in its own order.
 */
export function orderTaskResults(
  items: readonly WorkItem[],
  keepsCheck: (item: WorkItem) => boolean,
): readonly TaskResult[] {
  const all = [...groupBy(items, ({ turnId }) => turnId).values()].flatMap((turn) =>
    orderTurn(turn, keepsCheck),
  );
  const latest = new Map(all.filter(isFinal).map((result) => [result.path, result]));
  return all.map((result) =>
    isFinal(result) && latest.get(result.path) !== result ? { ...result, earlier: true } : result,
  );
}

function orderTurn(
  items: readonly WorkItem[],
  keepsCheck: (item: WorkItem) => boolean,
): readonly TaskResult[] {
  const plain = items.filter(({ px }) => !px);
  const poster = plain.findLast(({ kind, qa }) => kind === "draft" && !qa);
  const hasOnlyDrafts = items.every(({ kind }) => kind === "draft");
  const kept = plain.filter(
    ({ kind, leads, publishedAt }) => kind !== "draft" || (hasOnlyDrafts && leads && publishedAt === 0),
  );
  const checks = plain.filter((item) => item.kind === "draft" && !kept.includes(item) && keepsCheck(item));
  const results = [
    ...kept.map((item) => ({ ...item, poster: needsPoster(item) ? poster : undefined })),
    ...editChains(items.filter(({ px }) => px)),
  ];
  return [...numberParts(inShownOrder(results)), ...checks.map((item) => ({ ...item, check: true }))];
}

/** Every edit follows the file that it was made from. */
function editChains(items: readonly WorkItem[]): readonly WorkItem[] {
  const sorted = items.toSorted(compareRuns);
  const byFile = new Map(sorted.map((item) => [fileKey(item, item.path), item]));
  const visited = new Set<WorkItem>();
  const chain: WorkItem[] = [];
  const visit = (item: WorkItem): void => {
    if (visited.has(item)) return;
    visited.add(item);
    const edited = editedPath(item);
    const source = edited && byFile.get(fileKey(item, edited));
    if (source) visit(source);
    chain.push(item);
  };
  for (const item of sorted) visit(item);
  return chain;
}

/** What was shown takes the places of what was shown, in its own order; all else stays where it is. */
function inShownOrder(results: readonly TaskResult[]): readonly TaskResult[] {
  const shown = results
    .filter(({ presentedAt }) => presentedAt !== undefined)
    .toSorted((one, other) => one.presentedAt! - other.presentedAt!)
    .values();
  return results.map((result) => (result.presentedAt === undefined ? result : shown.next().value!));
}

function numberParts(results: readonly TaskResult[]): readonly TaskResult[] {
  const parts = results.filter(({ part }) => part);
  return results.map((result) =>
    result.part ? { ...result, part: { ...result.part, index: parts.indexOf(result) + 1 } } : result,
  );
}

/** A 3D model or a rendered scene looks like the last draft of it; a motion piece and a cut don't. */
function needsPoster({ path, name, part }: WorkItem): boolean {
  const kind = resultKind(name);
  if (kind === "model") return true;
  return kind === "video" && !part && !piecePageOfRender(path) && !sequenceCutOf(path);
}

/** The results that get a tab: the newest of each path, without the parts of a whole cut. */
function latestResults(results: readonly TaskResult[]): readonly TaskResult[] {
  const tabs = new Map<string, TaskResult>();
  for (const result of results) {
    if (result.check || (isPart(result) && wholeCutOf(results, result))) continue;
    const key = result.kind === "draft" ? result.key : result.path;
    tabs.delete(key);
    tabs.set(key, result);
  }
  return [...tabs.values()].filter(({ earlier }) => !earlier);
}

/** The tabs, and the one that stands for a result; one that has none gets its own at the end. */
export function tabsAround(results: readonly TaskResult[], result: TaskResult) {
  const tabs = latestResults(results);
  const whole = isPart(result) ? wholeCutOf(results, result) : undefined;
  const current =
    tabs.find((tab) => tab === result) ??
    tabs.find((tab) => isFinal(tab) && isFinal(result) && tab.path === result.path) ??
    tabs.find((tab) => tab === whole);
  return current ? { tabs, current } : { tabs: [...tabs, result], current: result };
}

/** The saves of a result's file, the oldest first. */
export function earlierSaves(results: readonly TaskResult[], { path }: TaskResult): readonly TaskResult[] {
  return results.filter((result) => isFinal(result) && result.path === path);
}

/** What a result was edited from. */
export function editSourceOf(results: readonly TaskResult[], result: TaskResult): TaskResult | undefined {
  const edited = editedPath(result);
  if (!edited) return undefined;
  return results.findLast((other) => {
    if (other.key === result.key || !isFinal(other) || other.path !== edited) return false;
    return other.turnId === result.turnId
      ? !other.px || compareRuns(other, result) <= 0
      : other.place[0] < result.place[0];
  });
}

/** The joined video that a part went into. */
function wholeCutOf(results: readonly TaskResult[], part: TaskResult): TaskResult | undefined {
  return results.findLast(
    (other) =>
      other.turnId === part.turnId &&
      !other.check &&
      !isPart(other) &&
      sequenceCutOf(other.path) !== undefined &&
      parentPath(other.path) === parentPath(part.path),
  );
}

/** The parts that a joined video was made of. */
export function partsOf(results: readonly TaskResult[], whole: TaskResult): readonly TaskResult[] {
  if (sequenceCutOf(whole.path)?.role !== "final") return [];
  return results.filter(
    (other) =>
      other.part && other.turnId === whole.turnId && parentPath(other.path) === parentPath(whole.path),
  );
}

/** Neither a draft nor shown as one. */
export function isFinal({ check, kind }: TaskResult): boolean {
  return !check && kind !== "draft";
}

function isPart({ path }: TaskResult): boolean {
  return sequenceCutOf(path)?.role === "part";
}

function editedPath({ px }: WorkItem): string {
  return px?.relation === "edit" && px.edited ? normalizeWorkspacePath(px.edited) : "";
}

function fileKey({ px }: WorkItem, path: string): string {
  return `${px?.workId ?? ""} ${path}`;
}

function compareRuns(one: WorkItem, other: WorkItem): number {
  return Number((one.ran ?? one.place[0]) - (other.ran ?? other.place[0]));
}
