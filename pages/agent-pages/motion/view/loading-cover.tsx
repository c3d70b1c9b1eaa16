/*
 * Covers the stage while a piece loads, with a count of its files and a bar, or with an alert when
 * something is missing.
 */
import { countOf } from "~/pages/ui/format.ts";
import { ProgressBar } from "~/pages/ui/progress.tsx";
import type { LoadingPiece } from "./use-piece-frames.ts";

interface LoadingCoverProps {
  readonly title: string;
  readonly files: LoadingPiece | undefined;
}

/** Stands for a piece until it can be seen. */
export function LoadingCover({ title, files }: LoadingCoverProps) {
  // Without files the total is 0, so the title stands in for the count and the bar has no value.
  // Failed files move the bar but aren't counted as loaded: 3 done and 1 failed of 8 read "Loaded
  // 3 of 8 files" at 50%.
  const { done = 0, failed = 0, total = 0, missing } = files ?? {};
  if (missing)
    return (
      <p role="alert" className="absolute inset-0 grid place-content-center bg-stage p-4 text-center text-sm">
        {missing}
      </p>
    );
  return (
    <output className="absolute inset-0 grid place-content-center justify-items-center gap-3 bg-stage text-sm text-fg-secondary">
      <span className="sr-only">{`Loading ${title}`}</span>
      <span aria-hidden={total === 0}>
        {total > 0 ? `Loaded ${done} of ${countOf(total, "file")}` : `Loading ${title}`}
      </span>
      <span className="w-40">
        <ProgressBar label="Loading" value={total > 0 ? (100 * (done + failed)) / total : undefined} />
      </span>
    </output>
  );
}
