import { useInfiniteQuery, useQuery } from "@tanstack/react-query";
import { useRef, useState } from "react";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { filesInPages } from "~/pages/repositories/directory.ts";
import { errorText } from "~/pages/repositories/errors.ts";
import { type FileEntry, isPlainFolder } from "~/pages/repositories/file-entry.ts";
import { movedEntry } from "~/pages/repositories/moved-paths.ts";
import { planMoveInto } from "~/pages/repositories/moves.ts";
import { shownNameOf, parentPath } from "~/pages/repositories/path-names.ts";
import { directoryEntryQuery, directoryPagesQuery } from "~/pages/repositories/queries.ts";
import { useFilesMoved } from "~/pages/repositories/use-files-moved.ts";
import { Button, Spinner } from "~/pages/ui/button.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { Dialog, DialogFooter } from "~/pages/ui/dialog.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { ChevronRightIcon, FolderIcon, FolderOpenIcon } from "~/pages/ui/icons.tsx";
import { ListingEnd } from "./listing-end.tsx";

interface MoveDialogProps {
  readonly source: RepositorySource;
  /** What the top folder is called. */
  readonly owner: string;
  readonly items: readonly string[];
  /** Folders whose names begin with a dot show, too. */
  readonly hidden: boolean;
  readonly busy: boolean;
  readonly error: unknown;
  readonly onMove: (folder: string) => void;
  readonly onClose: () => void;
}

/** Lets the person pick the folder that files go into. */
export function MoveDialog(props: MoveDialogProps) {
  const { source, owner, items, hidden, busy, error, onMove, onClose } = props;
  const top = useQuery(directoryEntryQuery(source, "/"));
  const [chosen, setChosen] = useState<FileEntry>();
  useFilesMoved((moves, movedIn) => {
    if (movedIn === source.repository.repoId) setChosen((now) => now && movedEntry(now, moves));
  });
  const folders = useRef<HTMLDivElement>(null);
  const title = items.length === 1 ? `Move ${shownNameOf(items[0]!)}` : `Move ${items.length} items`;
  return (
    <Dialog
      open
      onOpenChange={(next) => !next && !busy && onClose()}
      title={title}
      description={`Choose a folder in ${owner}.`}
      initialFocus={() => folders.current?.querySelector<HTMLElement>("[aria-pressed]:enabled") ?? true}
    >
      {top.error ? (
        <ErrorNotice variant="banner">{errorText(top.error)}</ErrorNotice>
      ) : top.data ? (
        <div ref={folders} className="-mx-2 max-h-80 overflow-y-auto">
          <FolderRow
            source={source}
            folder={top.data}
            label={owner}
            hidden={hidden}
            items={items}
            chosen={chosen}
            onChoose={setChosen}
            isTop
          />
        </div>
      ) : (
        <p className="text-sm text-fg-secondary">Loading folders…</p>
      )}
      {error ? <ErrorNotice variant="banner">{errorText(error)}</ErrorNotice> : null}
      <DialogFooter>
        <Button variant="secondary" disabled={busy} onClick={onClose}>
          Cancel
        </Button>
        <Button pending={busy} disabled={!chosen} onClick={() => chosen && onMove(chosen.path)}>
          {chosen ? `Move to ${chosen.name || owner}` : "Move"}
        </Button>
      </DialogFooter>
    </Dialog>
  );
}

interface FolderRowProps {
  readonly source: RepositorySource;
  readonly folder: FileEntry;
  readonly label: string;
  readonly hidden: boolean;
  readonly items: readonly string[];
  readonly chosen: FileEntry | undefined;
  readonly onChoose: (folder: FileEntry) => void;
  readonly isTop?: boolean;
}

function FolderRow(props: FolderRowProps) {
  const { folder, label, items, chosen, onChoose, isTop = false } = props;
  const [isOpen, setOpen] = useState(isTop);
  const isCurrent = items.every((path) => parentPath(path) === folder.path);
  const isDisabled = !isCurrent && planMoveInto(items, folder.path).length === 0;
  const isShown = isOpen && !isDisabled;
  const toggle = () => setOpen(!isOpen);
  const Icon = isShown ? FolderOpenIcon : FolderIcon;
  return (
    <div>
      <div className="flex items-center gap-0.5">
        <IconButton
          label={`${isShown ? "Collapse" : "Expand"} ${label}`}
          aria-expanded={isShown}
          size="xs"
          disabled={isDisabled}
          onClick={toggle}
        >
          <ChevronRightIcon className={cn("transition-transform", isShown && "rotate-90")} />
        </IconButton>
        <Button
          variant="ghost"
          size="row"
          className={cn("min-w-0 flex-1 justify-start", isCurrent && "data-disabled:opacity-70")}
          aria-pressed={chosen?.path === folder.path}
          disabled={isDisabled || isCurrent}
          onClick={() => onChoose(folder)}
          onDoubleClick={toggle}
        >
          <Icon />
          <span className="truncate">{label}</span>
          {isCurrent && <span className="ms-auto text-meta">Current</span>}
        </Button>
      </div>
      {isShown && (
        <div className="ps-5">
          <Subfolders {...props} />
        </div>
      )}
    </div>
  );
}

/** A list within that of the folders around it, so that who doesn't see the indent hears what lies in which. */
function Subfolders(props: FolderRowProps) {
  const { source, folder, label, hidden } = props;
  const listing = useInfiniteQuery(directoryPagesQuery(source, folder, hidden));
  const folders = filesInPages(listing.data?.pages ?? []).filter(isPlainFolder);
  return (
    <>
      {folders.length > 0 && (
        <ul aria-label={`Folders in ${label}`}>
          {folders.map((child) => (
            <li key={child.id}>
              <FolderRow {...props} folder={child} label={child.name} isTop={false} />
            </li>
          ))}
        </ul>
      )}
      {listing.isPending && <Spinner size="sm" label="Loading folders" className="m-2" />}
      <ListingEnd listing={listing} />
    </>
  );
}
