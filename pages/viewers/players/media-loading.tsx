import type { ReactNode } from "react";
import { PlayIcon } from "~/pages/ui/icons.tsx";
import { Skeleton } from "~/pages/ui/skeleton.tsx";

/** Heights in spacing units, over and over. */
const cycle = [2, 4, 6, 3, 8, 5, 3, 6, 10, 6, 4, 8, 5, 3, 6, 4, 2, 5, 8, 4, 6, 3, 5, 2] as const;
const placeholderBarHeights = Array.from({ length: 192 }, (_, index) => cycle[index % cycle.length]!);

interface MediaLoadingProps {
  readonly name: string;
  readonly action?: ReactNode;
}

/** Stands for a sound that is being fetched. */
export function MediaLoading({ name, action }: MediaLoadingProps) {
  return (
    <div className="flex w-full items-center gap-3 rounded-2xl bg-card p-4 shadow-ui-card">
      <Skeleton label={`Loading ${name}`} className="flex min-w-0 flex-1 items-center gap-3">
        <span className="grid size-8 shrink-0 place-items-center rounded-full bg-fill text-fg-tertiary">
          <PlayIcon size={16} />
        </span>
        <span className="shimmer -my-1 flex h-10 min-w-0 flex-1 items-center gap-0.5 overflow-hidden contain-inline-size">
          {placeholderBarHeights.map((height, index) => (
            <span
              // oxlint-disable-next-line react/no-array-index-key -- the bars never change
              key={index}
              style={{ height: `calc(var(--spacing) * ${height})` }}
              className="w-0.5 shrink-0 rounded-full bg-fill-strong"
            />
          ))}
        </span>
      </Skeleton>
      {action}
    </div>
  );
}
