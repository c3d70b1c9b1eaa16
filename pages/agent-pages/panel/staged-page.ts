import type { PageChoice } from "./page-choice.ts";

/** The page on show, and the one that loads behind it to take its place. */
export interface StagedPage {
  readonly shown?: PageChoice | undefined;
  readonly next?: PageChoice | undefined;
}

/** What to do about a new choice. One that has begun to load comes to show: else a fast agent would keep all away. */
export function stagePage(stage: StagedPage, choice: PageChoice | undefined): StagedPage {
  const { shown, next } = stage;
  if (!choice) return stage;
  if (choice.key === shown?.key) return !next && isSame(shown, choice) ? stage : { shown: choice };
  if (choice.key === next?.key) return isSame(next, choice) ? stage : { shown, next: choice };
  return next ? stage : { shown, next: choice };
}

function isSame({ shown: one }: PageChoice, { shown: other }: PageChoice): boolean {
  return one.building?.html === other.building?.html && one.live === other.live && one.note === other.note;
}
