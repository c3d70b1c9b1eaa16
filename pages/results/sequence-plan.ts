import { isRecord, listOf, numberOf, textOf, textsOf } from "~/pages/base/records.ts";
import { sequenceCutOf } from "~/pages/threads/work/sequence-cut.ts";
import type { MediaChapter } from "~/pages/viewers/players/chapters.ts";

/** What a sequence is made of, as the agent has written it down. Times are in seconds. */
export interface SequencePlan {
  readonly title: string;
  /** How long it all is. */
  readonly length: number;
  readonly shots: readonly SequenceShot[];
  readonly parts: readonly SequencePart[];
}

interface SequenceShot {
  readonly id: string;
  /** Its number, from 1. */
  readonly index: number;
  readonly title: string;
  /** What happens in it. */
  readonly action: string;
  readonly start: number;
  readonly duration: number;
  /** Its move and its lens, in words. */
  readonly camera: string;
  /** The path of its picture. */
  readonly thumbnail: string;
}

/** A stretch of the sequence that was rendered by itself. */
interface SequencePart {
  readonly id: string;
  /** The ids of those in it. */
  readonly shots: readonly string[];
  readonly start: number;
  readonly end: number;
}

/** Times that were written down differ a little from those that were reckoned. */
const toleranceSeconds = 0.001;

/** Reads what can be read; a plan without shots is none. */
export function parseSequencePlan(value: unknown): SequencePlan | undefined {
  if (!isRecord(value)) return undefined;
  const written = recordsIn(value["shots"]);
  const shots = (written.length > 0 ? written : recordsIn(value["beats"]))
    .map(([shot, number]): SequenceShot => ({
      id: textOf(shot["id"]) || `s${number}`,
      index: numberOf(shot["index"]) || number,
      title: textOf(shot["title"]),
      action: textOf(shot["action"]),
      start: numberOf(shot["start_s"]),
      duration: numberOf(shot["duration_s"]),
      camera: cameraOf(shot["camera"]),
      thumbnail: textOf(shot["thumbnail"]),
    }))
    .toSorted((one, other) => one.start - other.start);
  const last = shots.at(-1);
  if (!last) return undefined;
  return {
    title: textOf(value["title"]),
    length: numberOf(value["length_s"]) || last.start + last.duration,
    shots,
    parts: recordsIn(value["parts"]).map(([part, number]) => ({
      id: textOf(part["id"]) || `p${number}`,
      shots: textsOf(part["shots"]).filter(Boolean),
      start: numberOf(part["start_s"]),
      end: numberOf(part["end_s"]),
    })),
  };
}

/** The shots of a sequence's video; of a part, those in it, as the part counts time. */
export function chaptersOf(plan: SequencePlan, path: string): readonly MediaChapter[] | undefined {
  const cut = sequenceCutOf(path);
  if (!cut) return undefined;
  const whole = { start: 0, end: Infinity };
  const span = cut.role === "part" ? plan.parts.find(({ id }) => id === cut.part) : whole;
  if (!span) return undefined;
  return plan.shots
    .filter(({ start }) => start >= span.start - toleranceSeconds && start < span.end)
    .map(({ start, title, index }) => ({ start: Math.max(0, start - span.start), title, number: index }));
}

/** Where the plan of a sequence's video lies. */
export function planPathOf(path: string): string | undefined {
  if (/(?:^|\/)sequence\.json$/i.test(path)) return path;
  const cut = sequenceCutOf(path);
  return cut && `${cut.folder}sequence.json`;
}

/** The records in a list, each with its number from 1. */
function recordsIn(value: unknown): readonly (readonly [Readonly<Record<string, unknown>>, number])[] {
  return listOf(value).flatMap((entry, index) => (isRecord(entry) ? [[entry, index + 1] as const] : []));
}

function cameraOf(value: unknown): string {
  if (!isRecord(value)) return textOf(value);
  const lens = numberOf(value["lens_mm"]);
  return [textOf(value["move"]), lens ? `${lens} mm` : ""].filter(Boolean).join(", ");
}
