/*
 * Shows a kit as a page of cards grouped by role, and one of its files in a preview when a card is
 * opened. The listing and the manifest are fetched side by side; the manifest gives the name,
 * kind, notes and order, and the folder's own entry fills in while it can't be read. The path in
 * "shown" picks between page and preview, and the page stays mounted but hidden beneath the
 * preview. Stepping follows the order of the cards across groups, and going back puts focus on the
 * card of the file seen last.
 */
import { useQuery } from "@tanstack/react-query";
import { type ReactNode, useLayoutEffect, useRef, useState } from "react";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { errorText } from "~/pages/repositories/errors.ts";
import type { FileEntry } from "~/pages/repositories/file-entry.ts";
import { kitKindLabel, kitRoleLabel } from "~/pages/repositories/kinds/kit-kinds.ts";
import { kitManifestName } from "~/pages/repositories/kinds/kit-paths.ts";
import { Button } from "~/pages/ui/button.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { takeFreeFocus } from "~/pages/ui/focus/take-free-focus.ts";
import { FolderIcon } from "~/pages/ui/icons.tsx";
import { Skeleton, SkeletonShape } from "~/pages/ui/skeleton.tsx";
import { FilePreview } from "../pictures/file-preview.tsx";
import { KitAssetCard } from "./kit-asset-card.tsx";
import { KitAssetPreview } from "./kit-asset-preview.tsx";
import { groupKitAssets } from "./kit-assets.ts";
import { parseKitManifest } from "./kit-manifest.ts";
import { kitFilesQuery, kitManifestQuery } from "./kit-queries.ts";
import { KitUses } from "./kit-uses.tsx";

interface KitPageProps {
  /** The kit's folder. */
  readonly file: FileEntry;
  readonly source: RepositorySource;
  /**
   * Left out, the page has no button for it.
   */
  readonly onOpenFolder?: (() => void) | undefined;
  /** Opens another kit, of this place or of what everybody shares. */
  readonly onOpenKit?: ((path: string, shared: boolean) => void) | undefined;
  /** Puts what is shown of a file where it has the file's menu. */
  readonly renderAsset: (path: string, content: ReactNode) => ReactNode;
}

/**
 * Keys for the tiles that stand in while loading.
 */
const placeholders = ["one", "two", "three", "four"];

/** What a kit holds, by the part that each file plays in it. */
export function KitPage({ file, source, onOpenFolder, onOpenKit, renderAsset }: KitPageProps) {
  const { path: kitPath, kit } = file;
  const files = useQuery(kitFilesQuery(source, kitPath));
  const text = useQuery(kitManifestQuery(source, kitPath));
  // The path of the open file from the kit's folder; undefined while the page itself shows.
  const [shown, setShown] = useState<string>();
  const lastCard = useRef<HTMLButtonElement>(null);
  const [last, setLast] = useState(shown);
  // Set while rendering, so the ref is on the right card before the layout effect needs it. It
  // follows each step through the files and keeps its value when the preview closes.
  if (shown !== undefined && shown !== last) setLast(shown);
  // Runs after the commit that unhides the page, as a hidden card can't take focus. On the first
  // mount no card holds the ref, so nothing happens.
  useLayoutEffect(() => {
    // Who comes back from a file goes on at its card.
    if (shown === undefined) lastCard.current?.focus();
  }, [shown]);
  // Null means that there is no manifest, which is an answer too. While the text is loading,
  // failed or pending, this is false.
  const isParsed = text.data === null || text.data?.pending === false;
  // Pending text is left out, so that it isn't told as a broken manifest.
  const { manifest, problem } = parseKitManifest(file.name, text.data?.pending ? undefined : text.data?.text);
  // Until the manifest is read, the name kept on the folder's entry is used, so the heading
  // needn't start from the folder's name. An empty name falls through as well.
  const name = isParsed ? manifest.name : kit?.name || manifest.name;
  const kind = isParsed ? manifest.kind : (kit?.kind ?? manifest.kind);

  // Keyed by the path from the kit's folder, as the manifest writes it: the 1 takes off the slash,
  // so /Kits/Hero.kit/outfits/a.png becomes outfits/a.png.
  const assets = new Map(files.data?.map((asset) => [asset.path.slice(kitPath.length + 1), asset] as const));
  // The manifest isn't shown as an asset, so a kit that holds nothing else counts as empty.
  assets.delete(kitManifestName);
  // The manifest says where each file stands.
  const isLoading = files.isPending || text.isLoading;
  // Grouping waits for both answers, or cards would jump once the manifest arrives. If its read
  // fails, the files are still shown, with the kind from the folder's entry.
  const groups = isLoading ? [] : groupKitAssets({ ...manifest, kind }, [...assets.keys()]);
  const order = groups.flatMap(({ paths }) => paths);
  // A file that has left the listing isn't found, and the page shows in place of its preview.
  const shownAsset = shown === undefined ? undefined : assets.get(shown);
  const step = (by: number): void =>
    setShown((path = "") => order.at((order.indexOf(path) + by) % order.length));
  const repositoryId = source.repository.repoId;
  const page = (
    <div
      // Under a file, it stays as it was scrolled.
      hidden={shownAsset !== undefined}
      ref={takeFreeFocus}
      role="group"
      aria-label={name}
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- it scrolls, so the keyboard must reach it
      tabIndex={0}
      className="h-full overflow-y-auto"
    >
      <div className="mx-auto grid max-w-224 grid-cols-[minmax(0,1fr)] gap-6 p-6">
        <header className="flex flex-wrap items-center gap-4">
          <FilePreview file={file} repositoryId={repositoryId} fit="inset" className="size-28 shrink-0" />
          <div className="min-w-0 flex-1 basis-48">
            <h2 className="text-section wrap-anywhere">{name}</h2>
            <p className="text-meta">{kitKindLabel(kind)}</p>
            {manifest.description && (
              <p className="mt-2 text-sm wrap-anywhere whitespace-pre-line text-fg-secondary">
                {manifest.description}
              </p>
            )}
          </div>
          {onOpenFolder && (
            <Button variant="secondary" size="sm" onClick={onOpenFolder}>
              <FolderIcon />
              Open as folder
            </Button>
          )}
        </header>
        {problem ? (
          <ErrorNotice variant="banner">{problem}</ErrorNotice>
        ) : (
          text.error && (
            <ErrorNotice variant="banner" retry={text.refetch} retrying={text.isFetching}>
              {errorText(text.error)}
            </ErrorNotice>
          )
        )}
        {files.error && (
          <ErrorNotice variant="banner" retry={files.refetch} retrying={files.isFetching}>
            {errorText(files.error)}
          </ErrorNotice>
        )}
        {isLoading && (
          <Skeleton label={`Opening ${name}`} className={gridClass}>
            {placeholders.map((key) => (
              <SkeletonShape key={key} shape="tile" />
            ))}
          </Skeleton>
        )}
        {files.data && !isLoading && assets.size === 0 && (
          <p className="text-sm text-fg-secondary">Nothing is in this kit yet.</p>
        )}
        {groups.map(({ role, paths }) => {
          // The empty role is the group of files without a part.
          const label = role ? kitRoleLabel(role) : "Other files";
          return (
            <section key={role} aria-label={label} className="grid gap-2">
              <h3 className="text-group-label">{label}</h3>
              <ul className={gridClass}>
                {paths.map((path) => (
                  <li key={path} className="min-w-0">
                    <KitAssetCard
                      ref={path === last ? lastCard : null}
                      file={assets.get(path)!}
                      repositoryId={repositoryId}
                      path={path}
                      note={manifest.assets.find((asset) => asset.path === path)?.note}
                      onOpen={() => setShown(path)}
                    />
                  </li>
                ))}
              </ul>
            </section>
          );
        })}
        {manifest.uses.length > 0 && (
          <KitUses kitPath={kitPath} uses={manifest.uses} source={source} onOpenKit={onOpenKit} />
        )}
      </div>
    </div>
  );
  // The preview has no key, so stepping changes its file without mounting it again, and it takes
  // focus just once, on opening.
  return (
    <>
      {shownAsset && (
        <KitAssetPreview
          file={shownAsset}
          source={source}
          kitName={name}
          onStep={step}
          onBack={() => setShown(undefined)}
          renderAsset={renderAsset}
        />
      )}
      {page}
    </>
  );
}

/**
 * Shared by the loading tiles and the groups, so the columns stay the same when the files arrive.
 */
const gridClass = "grid grid-cols-[repeat(auto-fill,minmax(9rem,1fr))] gap-2";
