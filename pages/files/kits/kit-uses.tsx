/*
 * Lists the kits that a kit refers to, each with a picture, its name and whether it is shared or
 * missing. References are first resolved to paths, either in the kit's own repository or in the
 * workspace's shared library. The library's id is looked up in the list of workspaces, and each
 * row then fetches its file and, from that, its thumbnail. A row can be opened once its file is
 * found and the caller handles opening.
 */
import { useQuery } from "@tanstack/react-query";
import { isNotFound } from "~/pages/api/errors.ts";
import { workspacesQuery } from "~/pages/api/queries.ts";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { errorText } from "~/pages/repositories/errors.ts";
import { kitDisplayName, type KitUsePath, resolveKitUse } from "~/pages/repositories/kinds/kit-paths.ts";
import { shownNameOf } from "~/pages/repositories/path-names.ts";
import { fileQuery } from "~/pages/repositories/queries.ts";
import { thumbnailContentId, thumbnailQuery } from "~/pages/repositories/thumbnail-query.ts";
import { useRepositorySource } from "~/pages/repositories/use-repository-source.ts";
import { WorkResultReference } from "~/pages/ui/card.tsx";
import { iconSize, KitIcon } from "~/pages/ui/icons.tsx";
import type { KitManifest } from "./kit-manifest.ts";

interface KitUsesProps {
  /**
   * Relative references start from here: ../Harbor.kit in /Kits/Hero.kit is /Kits/Harbor.kit.
   */
  readonly kitPath: string;
  readonly uses: KitManifest["uses"];
  readonly source: RepositorySource;
  /**
   * Undefined leaves the rows visible but disabled.
   */
  readonly onOpenKit: ((path: string, shared: boolean) => void) | undefined;
}

/** The other kits that a kit draws on. */
export function KitUses({ kitPath, uses, source, onOpenKit }: KitUsesProps) {
  const { workspaceId } = source.repository;
  const resolved = uses.map(({ kit, note }) => ({ ...resolveKitUse(kitPath, kit), note }));
  // The library's id is passed on just when a reference points there.
  const needsShared = resolved.some(({ shared }) => shared);
  const { data: libraryId } = useQuery({
    ...workspacesQuery,
    // Empty means that the workspace has no library, undefined that the answer isn't in yet.
    // Keeping them apart stops shared kits from being called missing while the list loads.
    select: ({ workspaces }) => workspaces.find(({ id }) => id === workspaceId)?.libraryRepositoryId ?? "",
  });
  const library = useRepositorySource(workspaceId, needsShared ? (libraryId ?? "") : "");
  return (
    <section aria-label="Uses" className="grid gap-2">
      <h3 className="text-group-label">Uses</h3>
      <ul className="grid gap-2">
        {resolved.map((use) => (
          <li key={`${use.shared} ${use.path}`}>
            <UsedKit
              use={use}
              note={use.note}
              source={use.shared ? library.source : source}
              error={use.shared && library.error}
              hasPlace={!use.shared || libraryId !== ""}
              onOpen={onOpenKit && (() => onOpenKit(use.path, use.shared))}
            />
          </li>
        ))}
      </ul>
    </section>
  );
}

interface UsedKitProps {
  readonly use: KitUsePath;
  readonly note: string;
  /** Where it lies, once that is known. */
  readonly source: RepositorySource | undefined;
  /**
   * An error from finding the library; false for a kit that isn't shared.
   */
  readonly error: unknown;
  /** The workspace shares files at all. */
  readonly hasPlace: boolean;
  readonly onOpen: (() => void) | undefined;
}

function UsedKit({ use, note, source, error: placeError, hasPlace, onOpen }: UsedKitProps) {
  // Not retried, so a kit that is gone is told as missing without delay.
  const { data: file, error: fileError } = useQuery({ ...fileQuery(source, use.path), retry: false });
  // The picture depends on the file's content, so it has no content id to ask with until the file
  // is known; the icon stands in meanwhile.
  const { data: picture } = useQuery(
    thumbnailQuery(
      source?.repository ?? { workspaceId: "", repoId: "" },
      file ? thumbnailContentId(file) : "",
    ),
  );
  // A library that can't be reached comes first, as the file can't be looked up without it.
  const error = placeError || fileError;
  // No library and no such file both read as "Missing"; other errors show their own text.
  const isMissing = !hasPlace || isNotFound(error);
  return (
    <WorkResultReference
      thumb={picture?.url ? <img src={picture.url} alt="" /> : <KitIcon size={iconSize.lg} />}
      title={file?.kit?.name || kitDisplayName(shownNameOf(use.path))}
      facts={[note, use.shared && "In Shared", isMissing ? "Missing" : error ? errorText(error) : false]}
      disabled={!file || !onOpen}
      onClick={onOpen}
    />
  );
}
