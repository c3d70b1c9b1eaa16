import { memo, useMemo } from "react";
import { iconSize, LockedIcon } from "~/pages/ui/icons.tsx";
import { Tooltip } from "~/pages/ui/tooltip.tsx";
import { useFinder, useFinderNow } from "./finder-context.ts";
import { finderCrumbs } from "./finder-crumbs.ts";
import { FolderBreadcrumbs } from "./folder-breadcrumbs.tsx";

/** The way to the folder on screen, and whether it can be changed. */
export const FinderHead = memo(function FinderHead() {
  const place = useFinder((finder) => finder.place);
  const hasPlaces = useFinder(({ places }) => places.length > 0);
  const folder = useFinder(({ state }) => state.folder);
  const over = useFinder(({ drags }) => drags.over);
  const isReadOnly = useFinder((finder) => finder.isReadOnly);
  const now = useFinderNow();
  const crumbs = useMemo(
    () => finderCrumbs(place, hasPlaces, folder, (step) => now().navigate(step)),
    [place, hasPlaces, folder, now],
  );
  return (
    <FolderBreadcrumbs
      crumbs={crumbs}
      over={over}
      onTop={() => now().goToTop()}
      topDropPath={hasPlaces ? undefined : "/"}
    >
      {isReadOnly && (
        <Tooltip label="Everyone in your organization can open Shared. Only bots add files to it or remove them, and admins restore what was deleted.">
          <span className="flex shrink-0 items-center gap-1.5 px-2 text-meta">
            <LockedIcon size={iconSize.sm} aria-hidden />
            Read only
          </span>
        </Tooltip>
      )}
    </FolderBreadcrumbs>
  );
});
