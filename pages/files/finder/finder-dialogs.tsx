import { PlaceHistoryDialog } from "../history/place-history-dialog.tsx";
import { RecentlyDeletedDialog } from "../history/recently-deleted-dialog.tsx";
import { FilePeekDialog } from "../preview/file-peek-dialog.tsx";
import { CommandDialogs } from "./command-dialogs.tsx";
import { selectedFiles, useFinder, useFinderNow } from "./finder-context.ts";
import { FinderFileMenu } from "./finder-file-menu.tsx";
import { partOf } from "./item-attributes.ts";

/** Whatever lies over the Finder: what its commands ask the person, and what the person looks at. */
export function FinderDialogs() {
  const source = useFinder(({ shown }) => shown.source);
  const place = useFinder((finder) => finder.place);
  const hidden = useFinder(({ view }) => view.hidden);
  const commands = useFinder((finder) => finder.commands);
  const look = useFinder((finder) => finder.look);
  const selected = useFinder((finder) => {
    const [file, ...others] = selectedFiles(finder);
    return others.length === 0 ? file : undefined;
  });
  const now = useFinderNow();
  if (!source) return null;
  const common = { source, onClose: () => now().lookAt(undefined) };
  return (
    <>
      <CommandDialogs
        source={source}
        owner={place?.name ?? ""}
        hidden={hidden}
        commands={commands}
        list={() => partOf(now().element.current, "list")}
      />
      {place && (
        <>
          <PlaceHistoryDialog place={place} selected={selected} open={look?.type === "history"} {...common} />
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
