/** A named part of a video. Chapters come in the order of their times. */
export interface MediaChapter {
  /** In seconds. */
  readonly start: number;
  readonly title: string;
  /** Its place in the list, unless it says another number. */
  readonly number?: number | undefined;
}

/** Chapters that begin after the end are dropped; all count while the length is unknown. */
export function chaptersWithin(chapters: readonly MediaChapter[], duration: number): readonly MediaChapter[] {
  return duration > 0 ? chapters.filter(({ start }) => start < duration) : chapters;
}

export function chapterIndexAt(chapters: readonly MediaChapter[], seconds: number): number {
  // A player that was sent to a chapter's start may report a moment just before it.
  const index = chapters.findLastIndex(({ start }) => start <= seconds + 0.001);
  return Math.max(0, index);
}

/** "2 The table". */
export function chapterLabel(chapters: readonly MediaChapter[], index: number): string {
  const chapter = chapters[index];
  return chapter ? `${chapter.number ?? index + 1} ${chapter.title}` : "";
}

/** Stills of a video are kept for every quarter of a second. */
export function quarterSecond(seconds: number): number {
  return Math.round(seconds * 4) / 4;
}
