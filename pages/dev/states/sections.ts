/*
 * Sorts the states into headed sections for the wall. For the tasks, the fixed list decides which
 * groups appear and in what order; otherwise each group gets a section where it first occurs.
 */
import type { UiState } from "../simulator/ui-states.ts";

interface Section {
  readonly heading: string;
  readonly states: readonly UiState[];
}

/** The groups that show a task, in the order of a review, with short headings. */
const taskGroups: readonly (readonly [group: string, heading: string])[] = [
  ["Task lines", "Lines"],
  ["Questions", "Questions"],
  ["Approvals", "Approvals"],
  ["Other asks", "Other asks"],
  ["Several asks waiting", "Several asking"],
  ["Task asks closed", "Closed asks"],
  ["Task results", "Results"],
  ["Task working", "While working"],
];

export function sectionsOf(states: readonly UiState[], onlyTasks: boolean): readonly Section[] {
  const groups = onlyTasks
    ? taskGroups
    : [...new Set(states.map(({ group }) => group))].map((group) => [group, group] as const);
  // A listed group without states still gives a section, with an empty list.
  return groups.map(([name, heading]) => ({
    heading,
    states: states.filter(({ group }) => group === name),
  }));
}
