import { PlaceHistoryDialog } from "../history/place-history-dialog.tsx";
import { RecentlyDeletedDialog } from "../history/recently-deleted-dialog.tsx";
import { FilePeekDialog } from "../preview/file-peek-dialog.tsx";
import { CommandDialogs } from "./command-dialogs.tsx";
import { selectedFiles, useFinder } from "./finder-context.ts";
import { FinderFileMenu } from "./finder-file-menu.tsx";
import { partOf } from "./item-attributes.ts";

/** Whatever lies over the Finder: what its commands ask the person, and what the person looks at. */
export function FinderDialogs() {
  const finder = useFinder((whole) => whole);
  const { place, look, lookAt } = finder;
  const { source } = finder.shown;
  if (!source) return null;
  const [selected, ...others] = selectedFiles(finder);
  const common = { source, onClose: () => lookAt(undefined) };
  return (
    <>
      <CommandDialogs
        source={source}
        owner={place?.name ?? ""}
        hidden={finder.view.hidden}
        commands={finder.commands}
        list={() => partOf(finder.element.current, "list")}
      />
      {place && (
        <>
          <PlaceHistoryDialog
            place={place}
            selected={others.length === 0 ? selected : undefined}
            open={look?.type === "history"}
            {...common}
          />
          <RecentlyDeletedDialog place={place} open={look?.type === "deleted"} {...common} />
        </>
      )}
      {look?.type === "peek" && (
        <FilePeekDialog
          file={look.file}
          menu={<FinderFileMenu file={look.file} paths={[look.file.path]} />}
          {...common}
        />
      )}
    </>
  );
}
