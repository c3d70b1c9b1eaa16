import { createListeners } from "~/pages/base/listeners.ts";
import type { DecodedPicture } from "./decode-picture.ts";

// Pictures of files that people just picked, shown until the service has made its own.

export interface LocalPicture {
  readonly id: string;
  readonly state: "decoding" | "ready" | "undecodable";
  /** Only of a ready picture. */
  readonly url?: string;
  readonly width?: number;
  readonly height?: number;
}

/** Where the file lies now; known once its upload is saved. */
interface Place {
  readonly admissionId?: string;
  readonly repositoryId?: string;
  readonly path?: string;
}

interface Entry {
  picture: LocalPicture;
  place: Place;
  /** How many owners still need it. */
  holds: number;
  /** How many displays show it. */
  views: number;
  /** It outlives its owners until the service's picture has been seen. */
  kept: boolean;
  replaced: boolean;
  /** Lets the next picture be decoded. */
  release: () => void;
}

const keptEntries = 100;
/** No decode holds up the others for longer. */
const decodeHoldMs = 10_000;

const entries = new Map<string, Entry>();
const listeners = createListeners();
let queue: Promise<void> = Promise.resolve();

export function canMakeLocalPicture({ type }: File): boolean {
  return /^(?:image|video)\//.test(type) || type === "application/pdf";
}

export function createLocalPicture(file: File, decode = decodeLater): string {
  const id = crypto.randomUUID();
  const turn = queue;
  let release = (): void => undefined;
  queue = new Promise((resolve) => (release = resolve));
  const entry: Entry = {
    picture: { id, state: "decoding" },
    place: {},
    holds: 1,
    views: 0,
    kept: false,
    replaced: false,
    release,
  };
  entries.set(id, entry);
  void turn.then(() => run(entry, file, decode));
  evictIdle();
  listeners.tell();
  return id;
}

/** What makes the pictures comes with the first of them. */
async function decodeLater(file: File): Promise<DecodedPicture | undefined> {
  const { decodeLocalPicture } = await import("./decode-picture.ts");
  return decodeLocalPicture(file);
}

async function run(entry: Entry, file: File, decode: typeof decodeLater): Promise<void> {
  const { id } = entry.picture;
  if (!entries.has(id)) return;
  const timer = setTimeout(entry.release, decodeHoldMs);
  const decoded = await decode(file).catch(() => undefined);
  clearTimeout(timer);
  entry.release();
  const isReady = decoded !== undefined && "url" in decoded;
  if (entries.has(id)) {
    entry.picture = { id, state: isReady ? "ready" : "undecodable", ...decoded };
    listeners.tell();
  } else if (isReady) URL.revokeObjectURL(decoded.url);
}

export function getLocalPicture(id: string): LocalPicture | undefined {
  return entries.get(id)?.picture;
}

/** The oldest picture that fits, of those whose files are saved. */
export function findLocalPicture({ admissionId, repositoryId, path }: Place): LocalPicture | undefined {
  for (const { place, picture } of entries.values()) {
    if (!place.admissionId) continue;
    if (path !== undefined && (place.path !== path || place.repositoryId !== repositoryId)) continue;
    if (admissionId !== undefined && place.admissionId !== admissionId) continue;
    return picture;
  }
  return undefined;
}

export function subscribeLocalPictures(listener: () => void): () => void {
  return listeners.add(listener);
}

export function updateLocalPicture(id: string, place: Place): void {
  const entry = entries.get(id);
  if (!entry) return;
  entry.place = { ...entry.place, ...place };
  listeners.tell();
}

export function keepLocalPicture(id: string): void {
  const entry = entries.get(id);
  if (entry) entry.kept = true;
}

export function releaseLocalPicture(id: string): void {
  const entry = entries.get(id);
  if (!entry) return;
  entry.holds = Math.max(0, entry.holds - 1);
  freeUnneeded(entry);
}

/** Says that the picture is on screen, until the returned function is called. */
export function viewLocalPicture(id: string): () => void {
  const entry = entries.get(id);
  if (!entry) return () => undefined;
  entry.views += 1;
  return () => {
    entry.views -= 1;
    freeUnneeded(entry);
  };
}

/** The service's own picture has been seen in its place. */
export function markLocalPictureReplaced(id: string): void {
  const entry = entries.get(id);
  if (entry) entry.replaced = true;
}

function freeUnneeded(entry: Entry): void {
  if (isIdle(entry) && (!entry.kept || entry.replaced)) free(entry);
}

function isIdle({ holds, views }: Entry): boolean {
  return holds === 0 && views === 0;
}

function evictIdle(): void {
  for (const entry of entries.values()) {
    if (entries.size <= keptEntries) return;
    if (isIdle(entry)) free(entry);
  }
}

function free({ picture, release }: Entry): void {
  if (!entries.delete(picture.id)) return;
  release();
  if (picture.url) URL.revokeObjectURL(picture.url);
  listeners.tell();
}
