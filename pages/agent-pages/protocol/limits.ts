/** What a page may send, ask for and take up. */
export const agentPageLimits = {
  /** Bytes of a page's own file. */
  html: 262_144,
  /** Bytes of a message's JSON. */
  message: 65_536,
  /** Bytes of a saved or submitted value's JSON. */
  value: 32_768,
  /** Bytes of a file that it reads as a text or an address. */
  file: 8 * 1_048_576,
  /** Bytes of a film, a sound or a model. */
  media: 50 * 1_048_576,
  callsPerSecond: 20,
  /** Reads under way at a time; the rest of the calls stays free for other things. */
  readsPerSecond: 16,
  readsWaiting: 1000,
  timeoutMs: 30_000,
  /** Pixels of a page within a conversation. */
  minHeight: 160,
  maxHeight: 20_000,
} as const;

/** What a motion piece may tell of itself: the most scenes, and the longest texts of a scene or an element. */
export const motionPieceLimits = { scenes: 200, id: 128, name: 200, kind: 32 } as const;

/** How long the person's "OK" in the app counts as a press in the page. */
export const confirmCountsMs = 1000;

/** A limit in bytes, as people read it. */
export function bytesLimitText(bytes: number): string {
  return bytes >= 1_048_576 ? `${bytes / 1_048_576} MiB` : `${bytes / 1024} KiB`;
}
