/*
 * Turns the untyped messages of a piece into typed values, or into undefined when a needed part
 * doesn't fit. The exported parsers first make sure that they have a record, check its fields with
 * the small guards at the end, and build a new object from the named fields alone, so extra
 * properties don't get through. `withPlace` works differently: it folds one told place into a map
 * and hands back the map it was given when there is nothing to keep.
 */
import { isRecord } from "~/pages/base/records.ts";
import { motionPieceLimits as limits } from "../../protocol/limits.ts";
import { isRect, type PieceElement, type Rect } from "../data/notes-document.ts";

/** One scene of a piece, in seconds from its start. */
export interface Scene {
  readonly seg: string;
  readonly title: string;
  readonly start: number;
  readonly end: number;
}

export interface PieceFacts {
  readonly duration: number;
  readonly scenes: readonly Scene[];
  readonly width: number;
  readonly height: number;
}

/** How far the files of a piece have come in. */
export interface LoadingFiles {
  readonly done: number;
  readonly total: number;
  readonly failed: number;
}

export interface PointedElement extends PieceElement {
  readonly rect?: Rect;
}

const longestPiece = 3600;
const largestSide = 8192;
const mostElements = 40;

// What a piece says comes from a page that the agent wrote: whatever doesn't fit is nothing.

function parseRect(value: unknown): Rect | undefined {
  if (!isRect(value)) return undefined;
  const { x, y, w, h } = value;
  return { x, y, w, h };
}

export function parseElement(value: unknown): PointedElement | undefined {
  if (!isRecord(value)) return undefined;
  const { id, name, seg, kind } = value;
  const rect = parseRect(value["rect"]);
  // Name, seg and kind may be empty; the id may not.
  if (!isId(id) || !isText(name, limits.name) || !isText(seg, limits.id) || !isText(kind, limits.kind))
    return undefined;
  // An absent rect is fine, but one that is there and malformed refuses the whole element.
  if (value["rect"] !== undefined && !rect) return undefined;
  return { id, name, seg, kind, ...(rect && { rect }) };
}

/** Where the elements lie that the player keeps track of. A piece may tell of others without end. */
export function withPlace(
  known: ReadonlyMap<string, Rect>,
  track: readonly string[],
  told: Readonly<Record<string, unknown>>,
): ReadonlyMap<string, Rect> {
  const rect = parseRect(told["rect"]);
  // Taking the id from `track` gives a plain string without a check of `told`, and no key outside
  // that list is ever added.
  const id = track.find((one) => one === told["id"]);
  return rect && id !== undefined ? new Map(known).set(id, rect) : known;
}

export function parseLoading(value: unknown): LoadingFiles | undefined {
  if (!isRecord(value)) return undefined;
  const { done, total, failed } = value;
  // The order counts: `total` has to be known as a number before it can bound `done`, and both
  // before they bound `failed`.
  return isCount(total, Number.MAX_SAFE_INTEGER) && isCount(done, total) && isCount(failed, total - done)
    ? { done, total, failed }
    : undefined;
}

export function parseReady(value: unknown): PieceFacts | undefined {
  if (!isRecord(value)) return undefined;
  const { duration, width, height, chapters } = value;
  // The bounds of `isNumber` are included, so a length of zero needs a test of its own.
  if (!isNumber(duration, 0, longestPiece) || duration === 0) return undefined;
  if (!isNumber(width, 1, largestSide) || !isNumber(height, 1, largestSide)) return undefined;
  if (!Array.isArray(chapters) || chapters.length === 0 || chapters.length > limits.scenes) return undefined;
  const scenes = chapters.map(parseScene);
  return scenes.every((scene) => scene !== undefined) ? { duration, width, height, scenes } : undefined;
}

/** Which elements lie in a box that the player asked about. */
export function parseInside(
  value: unknown,
): { readonly rect: Rect; readonly ids: readonly string[] } | undefined {
  const rect = isRecord(value) ? parseRect(value["rect"]) : undefined;
  if (!rect) return undefined;
  const ids: unknown = (value as { readonly ids?: unknown }).ids;
  // Unlike a bad rect, a list that isn't one counts as empty, and unfit ids are dropped singly.
  return { rect, ids: Array.isArray(ids) ? ids.filter(isId).slice(0, mostElements) : [] };
}

function parseScene(value: unknown): Scene | undefined {
  if (!isRecord(value)) return undefined;
  const { seg, title, start, end } = value;
  // `start` may pass its own check as Infinity, but `end` is finite and has to be greater, so both
  // are finite in the end.
  return isText(seg, limits.id) &&
    isText(title, limits.name) &&
    isNumber(start, 0, Infinity) &&
    isNumber(end, 0, Number.MAX_VALUE) &&
    end > start
    ? { seg, title, start, end }
    : undefined;
}

function isId(value: unknown): value is string {
  return isText(value, limits.id) && value !== "";
}

function isText(value: unknown, longest: number): value is string {
  return typeof value === "string" && value.length <= longest;
}

function isCount(value: unknown, most: number): value is number {
  return Number.isSafeInteger(value) && isNumber(value, 0, most);
}

/**
 * NaN fails both comparisons and so is refused as well.
 */
function isNumber(value: unknown, least: number, most: number): value is number {
  return typeof value === "number" && value >= least && value <= most;
}
