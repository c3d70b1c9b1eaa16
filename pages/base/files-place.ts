import { pageEvents } from "./storage-keys.ts";
import { withoutSlash } from "./workspace-path.ts";

/** What a file view shows. */
interface FilesPlace {
  readonly repositoryId: string;
  readonly folder?: string;
  readonly selected?: readonly string[];
  readonly file?: string;
}

const mostSelected = 32;

/** Asks whichever file view is on screen what it shows; nothing when none answers. */
export function askFilesPlace() {
  const detail: { shown?: FilesPlace } = {};
  window.dispatchEvent(new CustomEvent(pageEvents.filesPlace, { detail }));
  if (!detail.shown) return undefined;
  const { repositoryId, folder = "", selected = [], file = "" } = detail.shown;
  return {
    repositoryId,
    folder: withoutSlash(folder),
    selected: selected.slice(0, mostSelected).map(withoutSlash),
    selectedCount: selected.length,
    file: withoutSlash(file),
  };
}

/** Answers for a file view, unless another one has. Gives what ends it. */
export function answerFilesPlace(shown: () => FilesPlace | undefined): () => void {
  const answer = (event: Event): void => {
    const { detail } = event as CustomEvent<{ shown?: FilesPlace | undefined }>;
    detail.shown ??= shown();
  };
  window.addEventListener(pageEvents.filesPlace, answer);
  return () => window.removeEventListener(pageEvents.filesPlace, answer);
}
