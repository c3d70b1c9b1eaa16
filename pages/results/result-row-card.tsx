/*
 * Shows one result as a card in a task's log, with a thumb, a title and a few facts. The card's
 * own button is watched for coming into view, and that decides when the picture asks for its file.
 * Sound takes the plain thumb instead, which names no file for audio and so needs no such wait.
 */
import { useRef } from "react";
import { shownKind } from "~/pages/threads/work/result-kind.ts";
import { WorkResultReference } from "~/pages/ui/card.tsx";
import { useVisibleOnce } from "~/pages/ui/hooks.ts";
import { ResultPicture } from "./result-picture.tsx";
import type { ResultPlace } from "./result-place.ts";
import { resultLabel, shortNote } from "./result-texts.ts";
import { ResultThumb } from "./result-thumb.tsx";
import type { TaskResult } from "./task-results.ts";

interface ResultRowCardProps {
  readonly place: ResultPlace;
  readonly result: TaskResult;
  /** It shows beside the log. */
  readonly isCurrent: boolean;
  /**
   * Gets the pressed button and not the result, so the caller has to know which result the card
   * stands for.
   */
  readonly onOpen: (element: HTMLElement) => void;
}

/** One result in a task's log. */
export function ResultRowCard({ place, result, isCurrent, onOpen }: ResultRowCardProps) {
  const card = useRef<HTMLButtonElement>(null);
  const isSeen = useVisibleOnce(card);
  return (
    <WorkResultReference
      ref={card}
      thumb={
        shownKind(result) === "audio" ? (
          <ResultThumb place={place} result={result} />
        ) : (
          <ResultPicture place={place} result={result} isSeen={isSeen} className="size-full" />
        )
      }
      title={resultLabel(result)}
      facts={factsOf(result)}
      aria-current={isCurrent || undefined}
      onClick={({ currentTarget }) => onOpen(currentTarget)}
    />
  );
}

function factsOf(result: TaskResult): readonly string[] {
  const { kind, name, details, width, height } = result;
  // A side that is missing or 0 makes the size unknown, and the empty text is filtered out below.
  const size = width && height ? `${width} × ${height}` : "";
  // With details ["8 s", "640 × 480"] and that same size, the list ends as those two, since the
  // Set keeps the first of equal entries. Without details, only a draft adds its size.
  const facts = details.length > 0 ? [...details, size] : [shortNote(result), name, kind === "draft" && size];
  // The details may name the size already, which then isn't shown twice.
  return [...new Set(facts)].filter((fact): fact is string => Boolean(fact));
}
