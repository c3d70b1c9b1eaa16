import { useMemo, useState } from "react";
import { useLatest } from "~/pages/base/use-latest.ts";
import { parentPath } from "~/pages/repositories/path-names.ts";

/** A folder of a place; without a place, the top of the Finder. */
export interface FinderStep {
  readonly project?: string | undefined;
  readonly folder?: string | undefined;
  /** The path of a file to show and select there. */
  readonly file?: string | undefined;
}

interface Visits {
  readonly steps: readonly FinderStep[];
  readonly at: number;
  /** The step that is being gone to. */
  readonly target?: number | undefined;
}

const mostStepsBack = 98;

/** Back and forward through the folders that were shown; at the first one, back leads up. */
export function useFinderHistory(
  here: FinderStep,
  go: (step: FinderStep) => void,
  scoped: boolean,
): { readonly back?: (() => void) | undefined; readonly forward?: (() => void) | undefined } {
  const [visits, setVisits] = useState<Visits>({ steps: [here], at: 0 });
  const arrived = arriveAt(visits, here);
  if (arrived !== visits) setVisits(arrived);
  const latest = useLatest(go);

  return useMemo(() => {
    const { steps, at } = arrived;
    const jump = (next: Visits, target: number) => () => {
      setVisits({ ...next, target });
      latest.current(next.steps[target]!);
    };
    const up = at === 0 ? finderUpStep(steps[0]!, scoped) : undefined;
    const led = up && { steps: [up, ...steps], at: 1 };
    return {
      back: at > 0 ? jump(arrived, at - 1) : led && jump(led, 0),
      forward: at < steps.length - 1 ? jump(arrived, at + 1) : undefined,
    };
  }, [arrived, scoped, latest]);
}

/** The visits once a folder is on screen. Going somewhere new forgets what lay ahead. */
export function arriveAt(visits: Visits, here: FinderStep): Visits {
  const { steps, at, target } = visits;
  const isHere = (step: FinderStep | undefined): boolean => step !== undefined && keyOf(step) === keyOf(here);
  if (target !== undefined && isHere(steps[target])) return { steps, at: target };
  if (isHere(steps[at])) return visits;
  const kept = steps.slice(Math.max(0, at - mostStepsBack), at + 1);
  return { steps: [...kept, here], at: kept.length };
}

export function finderUpStep({ project, folder }: FinderStep, scoped: boolean): FinderStep | undefined {
  if (folder && folder !== "/") {
    const parent = parentPath(folder);
    return { project, folder: parent === "/" ? undefined : parent };
  }
  return project && !scoped ? {} : undefined;
}

function keyOf({ project = "", folder = "" }: FinderStep): string {
  return `${project}:${folder === "/" ? "" : folder}`;
}
