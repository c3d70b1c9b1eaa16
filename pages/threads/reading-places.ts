/** Where a conversation stood when the person left it. */
interface ReadingPlace {
  /** Of the first visible row that has one. */
  readonly id: string;
  /** From the top of the list to the top of the row, in pixels. */
  readonly offset: number;
}

const mostSessions = 50;
const places = new Map<string, ReadingPlace>();

/** Nothing for a conversation that was left at its end. */
export function readingPlace(sessionId: string): ReadingPlace | undefined {
  return places.get(sessionId);
}

export function keepReadingPlace(sessionId: string, place: ReadingPlace | undefined): void {
  places.delete(sessionId);
  if (!place) return;
  places.set(sessionId, place);
  const [oldest] = places.keys();
  if (places.size > mostSessions && oldest !== undefined) places.delete(oldest);
}
