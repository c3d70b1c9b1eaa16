import { useState } from "react";
import { browseViewDefaults } from "~/pages/repositories/browse-view.ts";
import { isUnder } from "~/pages/repositories/moved-paths.ts";
import type { FinderPlace } from "~/pages/repositories/places.ts";
import { parseRepoPathKey } from "~/pages/threads/tabs/home-search.ts";
import { type BrowseState, FinderPage } from "../finder/finder-page.tsx";
import type { FinderStep } from "../finder/use-finder-history.ts";

interface SkillFolderBrowserProps {
  /** Of the skill's folder. */
  readonly path: string;
  readonly place: FinderPlace;
  /** Keeps to the place. */
  readonly scoped: boolean;
  /** Takes what adds files to the folder. */
  readonly addTo: Element | null;
  readonly onDetails: () => void;
  /** Takes the key of a file's tab. */
  readonly onOpenFile: (key: string) => void;
  /** The person goes somewhere else in the Finder. */
  readonly onLeave: (step: FinderStep) => void;
}

/** The folder that a skill is, within its own tab. */
export function SkillFolderBrowser(props: SkillFolderBrowserProps) {
  const { path, place, scoped, addTo, onLeave } = props;
  const [browsed, setBrowsed] = useState<BrowseState>({
    project: place.id,
    folder: path,
    view: browseViewDefaults,
  });
  return (
    <FinderPage
      browsed={browsed}
      onBrowse={(change) => {
        const { view, ...step } = change(browsed);
        if (step.project === place.id && isUnder(step.folder ?? "/", path)) setBrowsed({ ...step, view });
        else onLeave(step);
      }}
      scoped={scoped}
      listOnly={{ addTo }}
      onOpenFile={(key) => (parseRepoPathKey(key).path === path ? props.onDetails() : props.onOpenFile(key))}
    />
  );
}
