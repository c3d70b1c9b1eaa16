import { useInfiniteQuery, useQuery } from "@tanstack/react-query";
import { useMemo } from "react";
import { FolderIcon, FolderOpenIcon, KitIcon, SkillIcon } from "~/pages/ui/icons.tsx";
import { projectBranchQuery, type RepositorySource } from "../client/branches.ts";
import type { FileEntry } from "../client/file-entry.ts";
import { isUnder } from "../client/moves.ts";
import { directoryEntryQuery, directoryPagesQuery } from "../client/queries.ts";
import { entryDisplayName } from "../client/kinds/display-name.ts";
import { FileMark } from "../pictures/file-preview.tsx";
import { useRepositorySync } from "../sync/use-repository-sync.ts";
import { useFolderTree } from "./folder-tree-context.ts";
import { PlaceIcon } from "./item-cards.tsx";
import { ListingEnd } from "./listing-end.tsx";
import type { FinderPlace } from "../client/places.ts";
import { isSelected } from "./selection.ts";
import { TreeRow } from "./tree-row.tsx";

export function TreePlace({ place }: { readonly place: FinderPlace }) {
  const tree = useFolderTree();
  const { id, name, repositoryId } = place;
  const key = `${repositoryId}:/`;
  const isInside = repositoryId === tree.repositoryId;
  const isExpanded = tree.overrides.get(key) ?? isInside;
  const repository = useMemo(
    () => ({ workspaceId: tree.workspaceId, repoId: repositoryId }),
    [tree.workspaceId, repositoryId],
  );
  const branch = useQuery({ ...projectBranchQuery(repository), enabled: isExpanded });
  const branchId = branch.data?.branchId;
  const source = useMemo(() => (branchId ? { repository, branchId } : undefined), [repository, branchId]);
  const root = useQuery({ ...directoryEntryQuery(source, "/"), enabled: isExpanded && !!source });
  const failed = branch.isError ? branch : root.isError ? root : undefined;
  return (
    <>
      <TreeRow
        rowKey={key}
        level={1}
        label={name}
        icon={<PlaceIcon id={id} className="size-4" />}
        expanded={isExpanded && !failed}
        failed={failed !== undefined}
        busy={isExpanded && !failed && !root.data}
        selected={isSelected(tree.selection, "", id)}
        dropPath={isInside ? "/" : undefined}
        onToggle={() => (failed ? void failed.refetch() : tree.setExpanded(key, !isExpanded))}
        onSelect={(event) => tree.onSelect({ id }, "", event, tree.places)}
        onOpen={() => tree.onNavigate({ project: id })}
      />
      {isExpanded && source && root.data && (
        <TreeChildren place={place} source={source} folder={root.data} level={2} />
      )}
      {isExpanded && !isInside && <RepositorySyncFollower {...tree} repositoryId={repositoryId} />}
    </>
  );
}

interface FollowerProps {
  readonly workspaceId: string;
  readonly repositoryId: string;
}

/** Keeps what the tree shows of another place up to date. */
function RepositorySyncFollower({ workspaceId, repositoryId }: FollowerProps): null {
  useRepositorySync(workspaceId, repositoryId, "");
  return null;
}

interface ChildrenProps {
  readonly place: FinderPlace;
  readonly source: RepositorySource;
  readonly folder: FileEntry;
  readonly level: number;
}

function TreeChildren({ place, source, folder, level }: ChildrenProps) {
  const tree = useFolderTree();
  const listing = useInfiniteQuery(directoryPagesQuery(source, folder, tree.hidden));
  const pages = listing.data?.pages;
  const { folders, files } = useMemo(() => {
    const all = pages?.flatMap((page) => page.files) ?? [];
    return {
      folders: all.filter(({ directory }) => directory),
      files: all.filter(({ directory }) => !directory),
    };
  }, [pages]);
  const siblings = [...folders, ...files];
  return (
    <>
      {folders.map((child) => (
        <TreeFolder
          key={child.id}
          place={place}
          source={source}
          folder={child}
          level={level}
          siblings={siblings}
        />
      ))}
      {files.map((file) => (
        <TreeRow
          key={file.id}
          rowKey={`${place.repositoryId}:${file.id}`}
          level={level}
          label={entryDisplayName(file)}
          title={file.path}
          icon={<FileMark file={file} repositoryId={place.repositoryId} />}
          selected={isSelected(tree.selection, place.repositoryId, file.id)}
          onSelect={(event) => tree.onSelect(file, place.repositoryId, event, siblings)}
          onOpen={() => tree.onOpenTab(file, place.repositoryId)}
        />
      ))}
      {(listing.isError || listing.hasNextPage) && (
        <div style={{ paddingInlineStart: (level - 1) * 12 + 28 }}>
          <ListingEnd listing={listing} />
        </div>
      )}
    </>
  );
}

function TreeFolder({
  place,
  source,
  folder,
  level,
  siblings,
}: ChildrenProps & { readonly siblings: readonly FileEntry[] }) {
  const tree = useFolderTree();
  const { id: project, repositoryId } = place;
  const { path, kit, skill } = folder;
  const key = `${repositoryId}:${path}`;
  const isInside = repositoryId === tree.repositoryId;
  const isExpanded = tree.overrides.get(key) ?? (isInside && isUnder(tree.folder, path));
  const Icon = kit ? KitIcon : skill ? SkillIcon : isExpanded ? FolderOpenIcon : FolderIcon;
  return (
    <>
      <TreeRow
        rowKey={key}
        level={level}
        label={entryDisplayName(folder)}
        title={path}
        icon={<Icon aria-hidden className="size-4" />}
        expanded={isExpanded}
        selected={isSelected(tree.selection, repositoryId, folder.id)}
        dropPath={isInside ? path : undefined}
        onToggle={() => tree.setExpanded(key, !isExpanded)}
        onSelect={(event) => tree.onSelect(folder, repositoryId, event, siblings)}
        onOpen={() => tree.onNavigate({ project, folder: path })}
      />
      {isExpanded && <TreeChildren place={place} source={source} folder={folder} level={level + 1} />}
    </>
  );
}
