import { shownName } from "~/pages/base/shown-name.ts";
import { kitDisplayName } from "~/pages/repositories/kinds/kit-paths.ts";
import type { FinderPlace } from "~/pages/repositories/places.ts";
import { isSkillFolderPath } from "~/pages/repositories/skill-paths.ts";
import { SkillIcon } from "~/pages/ui/icons.tsx";
import type { Crumb } from "./folder-breadcrumbs.tsx";
import type { FinderStep } from "./use-finder-history.ts";

/** The way from a place to a folder in it. The place itself is a step where there are others. */
export function finderCrumbs(
  place: FinderPlace | undefined,
  hasPlaces: boolean,
  folder: string,
  onNavigate: (step: FinderStep) => void,
): readonly Crumb[] {
  if (!place) return [];
  const project = place.id;
  const names = folder.split("/").filter(Boolean);
  const folders = names.map((label, index): Crumb => {
    const path = `/${names.slice(0, index + 1).join("/")}`;
    return {
      key: path,
      label: kitDisplayName(shownName(label)),
      ...(isSkillFolderPath(path) && { icon: SkillIcon }),
      open: () => onNavigate({ project, folder: path }),
      dropPath: path,
      filePath: path,
    };
  });
  const top = { key: "/", label: place.name, open: () => onNavigate({ project }), dropPath: "/" };
  return hasPlaces ? [top, ...folders] : folders;
}
