import { dateFormat } from "~/pages/base/date-format.ts";
import type { PublishedState } from "~/pages/repositories/revisions/published-file.ts";
import { kindWords, type ResultKind } from "~/pages/threads/work/result-kind.ts";
import type { TaskResult } from "./task-results.ts";

const mostNoteLetters = 60;
const saveTime = dateFormat({
  month: "short",
  day: "numeric",
  hour: "numeric",
  minute: "2-digit",
});

export function resultLabel({ kind, title }: Pick<TaskResult, "kind" | "title">): string {
  return kind === "draft" ? "Checked render" : title;
}

/** As much of what the agent noted as fits into a list. */
export function shortNote({ note }: Pick<TaskResult, "note">): string {
  return note.trim().slice(0, mostNoteLetters);
}

/** What a save is called among the others of its file. */
export function saveName({ earlier, publishedAt, turnAt, name }: TaskResult): string {
  if (!earlier) return "Latest";
  // 1 stands for an unknown time.
  const at = Math.max(publishedAt, turnAt);
  return at > 1 ? saveTime(at) : name;
}

interface PlaceholderText {
  readonly heading: string;
  readonly reason: string;
  readonly state: "busy" | "gone" | "failed";
  readonly retry?: () => void;
}

interface ShownState {
  readonly kind: ResultKind;
  readonly file: PublishedState;
  /** Its picture couldn't be drawn. */
  readonly isBroken: boolean;
  /** The turn that made it goes on. */
  readonly isAtWork: boolean;
}

/** Why there is nothing to see of a result; nothing while it is only on its way. */
export function resultPlaceholderText(
  { uploading, name }: Pick<TaskResult, "uploading" | "name">,
  { kind, file, isBroken, isAtWork }: ShownState,
): PlaceholderText | undefined {
  const word = kindWords[kind];
  if (isBroken)
    return {
      heading: `Couldn’t show this ${word}`,
      reason: "This browser couldn’t display it. Download it to open it in another app.",
      state: "failed",
    };
  switch (file.state) {
    case "waiting":
      if (isAtWork)
        return {
          heading: `Saving the ${word}`,
          reason: "It saves to Finder when this step finishes.",
          state: "busy",
        };
      if (uploading)
        return {
          heading: `Uploading the ${word}…`,
          reason: "It shows here once it’s in Finder.",
          state: "busy",
        };
      return undefined;
    case "missing":
      return { heading: "No longer in Finder", reason: `${name} was moved or deleted.`, state: "gone" };
    case "failed":
      return {
        heading: `Couldn’t open this ${word}`,
        reason: file.reason,
        state: "failed",
        retry: file.retry,
      };
    case "loading":
    case "ready":
      return undefined;
    default:
      return file satisfies never;
  }
}
