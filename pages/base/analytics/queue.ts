/*
 * Keeps each event as a record of its own in storage and sends the records later. Tracking writes
 * the record and arms one timer; the flush it starts reads the records back, discards those that
 * may not stay, sends the oldest batch and removes it only after an answer. Nothing is sent before
 * setScreen has seen a first real screen. The running count and the current visit also live in
 * storage, so they carry on after a reload.
 */
import { create, fromJson, toJson, type JsonValue, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError } from "@connectrpc/connect";
import {
  AnalyticsEventSchema,
  LaunchKind,
  Screen,
  type AnalyticsEvent,
} from "~/packages/api/gen/zumo/analytics/v1/analytics_pb.ts";
import { isRecord, parseRecord } from "../records.ts";
import { localKeys } from "../storage-keys.ts";

export type AnalyticsEventKind = NonNullable<MessageInitShape<typeof AnalyticsEventSchema>["kind"]>;

/** Storage that never refuses: what the page's own can't keep lives in memory. */
export interface AnalyticsStorage {
  readonly get: (key: string) => string | undefined;
  readonly set: (key: string, value: string) => void;
  readonly remove: (key: string) => void;
  readonly keys: (prefix: string) => readonly string[];
}

interface Surroundings {
  readonly storage: AnalyticsStorage;
  readonly now: () => number;
  readonly isVisible: () => boolean;
  /** Sends a batch to the service. */
  readonly send: (events: readonly AnalyticsEvent[]) => Promise<unknown>;
}

/**
 * A stored record as read back. The event stays JSON until it is sent, since sorting and filtering
 * need only the fields beside it.
 */
interface Entry {
  readonly key: string;
  readonly user: string;
  readonly at: number;
  readonly seq: number;
  readonly event: JsonValue;
}

const visitGapMs = 30 * 60_000;
const keptMs = 7 * 24 * 60 * 60_000;
const keptEntries = 1000;
const batchEntries = 100;
const flushDelayMs = 10_000;
const flushAtEvents = 20;
/**
 * The pause between batches when more than one is waiting, and after a change of user.
 */
const nextBatchMs = 1000;
const firstBackOffMs = 30_000;
const longestBackOffMs = 900_000;

/**
 * Records every event in storage at once and sends them later in batches, so that nothing is lost when the
 * service can't be reached or the app quits.
 */
export class AnalyticsQueue {
  readonly #around: Surroundings;
  #user = "";
  #screen = Screen.UNSPECIFIED;
  #screenSince = 0;
  #hasLaunched = false;
  /**
   * Events tracked since the last flush that got as far as reading the storage.
   */
  #events = 0;
  #isSending = false;
  /**
   * Failures in a row; each one doubles the next wait.
   */
  #failures = 0;
  #backOffEnd = 0;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(around: Surroundings) {
    this.#around = around;
  }

  track(
    kind: AnalyticsEventKind,
    ids: { readonly sessionId?: string; readonly spaceId?: string } = {},
  ): void {
    const { storage, now, isVisible } = this.#around;
    const at = now();
    // The count goes on from the stored one. Eighteen digits at most keep it well inside 64 bits,
    // whose signed limit has 19.
    const last = storage.get(localKeys.analyticsSequence) ?? "";
    // A damaged count begins again: an error here would keep the page from starting.
    const seq = /^\d{1,18}$/.test(last) ? BigInt(last) + 1n : 1n;
    storage.set(localKeys.analyticsSequence, String(seq));
    const id = timeOrderedId(at);
    const event = create(AnalyticsEventSchema, {
      id,
      at: timestampFromMs(at),
      visitId: this.#visitAt(at),
      seq,
      ...ids,
      screen: this.#screen,
      foreground: isVisible(),
      kind,
    });
    // The user stands beside the event, not in it, so a flush can tell whose it is without
    // decoding.
    const record = { user: this.#user, at, id, event: toJson(AnalyticsEventSchema, event) };
    storage.set(`${localKeys.analyticsEvent}${id}`, JSON.stringify(record));
    this.#events += 1;
    // The twentieth event asks for a flush at once. During a back-off it gets the usual delay
    // instead, so a busy page doesn't press a failing service.
    this.#flushIn(this.#events >= flushAtEvents && at >= this.#backOffEnd ? 0 : flushDelayMs);
  }

  setUser(user: string): void {
    // Stored events keep the user they were recorded under; the flush armed here sorts them out
    // for the new one.
    this.#user = user;
    this.#flushIn(nextBatchMs);
  }

  setScreen(screen: Screen): void {
    if (screen === this.#screen) return;
    const previous = this.#screen;
    const at = this.#around.now();
    // Zero when no real screen came before, since no time was being measured then.
    const previousMs = previous === Screen.UNSPECIFIED ? 0 : Math.round(at - this.#screenSince);
    // Set before tracking, so that the launch and the view both carry the new screen.
    this.#screen = screen;
    if (screen === Screen.UNSPECIFIED) return;
    if (!this.#hasLaunched) this.track({ case: "appLaunched", value: { kind: LaunchKind.COLD } });
    this.#hasLaunched = true;
    this.track({ case: "screenViewed", value: { previous, previousMs } });
    this.#screenSince = at;
  }

  /** The page came back on screen. */
  returned(): void {
    if (this.#hasLaunched) this.track({ case: "appForegrounded", value: {} });
  }

  async flush(): Promise<void> {
    // One batch at a time: a second flush would read the same records, which are still stored, and
    // send them twice.
    if (this.#isSending || !this.#hasLaunched) return;
    const { storage, now, send } = this.#around;
    const at = now();
    // Too early after a failure, so the flush is put off for what remains of the wait.
    if (at < this.#backOffEnd) return this.#flushIn(this.#backOffEnd - at);
    const entries = this.#keepRecent(at);
    this.#events = 0;
    // Events without a user go out under anyone. While nobody is signed in, a user's events stay
    // behind.
    const mine = entries.filter(({ user }) => !user || user === this.#user);
    const batch = mine.slice(0, batchEntries);
    if (!batch.length) return undefined;
    this.#isSending = true;
    try {
      // A record that no longer decodes is left out here but removed with its batch, so it can't
      // block the queue.
      await send(batch.flatMap(({ event }) => readEvent(event) ?? []));
      this.#failures = 0;
      // If the page dies before this, the events are sent again with the same ids.
      for (const { key } of batch) storage.remove(key);
    } catch (error) {
      // The same batch would be refused again, so it is dropped; after other errors it stays for
      // the next attempt.
      if (ConnectError.from(error).code === Code.InvalidArgument)
        for (const { key } of batch) storage.remove(key);
      else this.#backOff(now());
    }
    this.#isSending = false;
    if (!this.#failures && mine.length > batch.length) this.#flushIn(nextBatchMs);
    return undefined;
  }

  #backOff(at: number): void {
    // Gives 30, 60, 120, 240 and 480 seconds, then 900 from the sixth failure on, where doubling
    // would give 960.
    const delay = Math.min(firstBackOffMs * 2 ** this.#failures, longestBackOffMs);
    this.#failures += 1;
    this.#backOffEnd = at + delay;
    this.#flushIn(delay);
  }

  /** A flush at once pre-empts a waiting one; a later one never postpones it. */
  #flushIn(delayMs: number): void {
    if (this.#timer !== undefined && delayMs > 0) return;
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => {
      // Cleared before the flush, or a delay that the flush itself asks for would be ignored as
      // already waiting.
      this.#timer = undefined;
      void this.flush();
    }, delayMs);
  }

  #visitAt(at: number): string {
    const { storage } = this.#around;
    // Stored as the visit's id, a space and the time of its last event.
    const [stored = "", last = ""] = (storage.get(localKeys.analyticsVisit) ?? "").split(" ");
    // A missing or unreadable time fails the comparison or lies too far back, and so begins a new
    // visit.
    const visit = stored && at - Number(last) <= visitGapMs ? stored : timeOrderedId(at);
    // Each event renews the time, so the half hour counts from the last event, not from the
    // visit's start.
    storage.set(localKeys.analyticsVisit, `${visit} ${at}`);
    return visit;
  }

  /** What is too old, too much or another person's leaves the queue here. */
  #keepRecent(at: number): readonly Entry[] {
    const { storage } = this.#around;
    const entries = storage
      .keys(localKeys.analyticsEvent)
      .flatMap((key) => readEntry(key, storage.get(key)) ?? [])
      .toSorted((one, other) => one.seq - other.seq);
    // While nobody is signed in, every user's events are kept, since that user may come back. The
    // cut takes from the end, so the newest 1000 remain.
    const kept = entries
      .filter((entry) => at - entry.at <= keptMs && (!this.#user || !entry.user || entry.user === this.#user))
      .slice(-keptEntries);
    const keys = new Set(kept.map(({ key }) => key));
    for (const { key } of entries) if (!keys.has(key)) storage.remove(key);
    return kept;
  }
}

/** A UUID whose first 48 bits are the time, so that ids sort in the order of their making. */
function timeOrderedId(atMs: number): string {
  const bytes = crypto.getRandomValues(new Uint8Array(16));
  // The time is split into 16 high and 32 low bits because bit operations in JavaScript reach only
  // 32. DataView writes the high byte first, which makes the text sort by time.
  new DataView(bytes.buffer).setUint16(0, Math.floor(atMs / 2 ** 32));
  new DataView(bytes.buffer).setUint32(2, atMs % 2 ** 32);
  // Puts version 7 in the upper half of the byte: 0xab becomes 0x7b.
  bytes[6] = (bytes[6]! & 0x0f) | 0x70;
  // Sets the top two bits to the UUID variant, binary 10: 0xff becomes 0xbf.
  bytes[8] = (bytes[8]! & 0x3f) | 0x80;
  const hex = Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("");
  return hex.replace(/^(.{8})(.{4})(.{4})(.{4})/, "$1-$2-$3-$4-");
}

function readEntry(key: string, text: string | undefined): Entry | undefined {
  const { user, at, event } = parseRecord(text ?? "") ?? {};
  if (typeof user !== "string" || typeof at !== "number" || !isRecord(event)) return undefined;
  return { key, user, at, seq: Number(event["seq"] ?? 0), event: event as JsonValue };
}

function readEvent(event: JsonValue): AnalyticsEvent | undefined {
  try {
    return fromJson(AnalyticsEventSchema, event);
  } catch {
    return undefined;
  }
}
