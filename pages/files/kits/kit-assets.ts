import { groupBy } from "~/pages/base/group-by.ts";
import { kitRoles } from "~/pages/repositories/kinds/kit-kinds.ts";
import { baseName } from "~/pages/repositories/path-names.ts";
import type { KitManifest } from "./kit-manifest.ts";

/** What tells the assets apart. */
interface KitContents {
  readonly kind: string;
  readonly assets: KitManifest["assets"];
}

interface KitAssetGroup {
  /** Empty for files that play no part of their own. */
  readonly role: string;
  /** From the kit's folder. */
  readonly paths: readonly string[];
}

/** The assets by the part they play, as the kit's kind and its manifest order them; those without one come last. */
export function groupKitAssets(manifest: KitContents, paths: readonly string[]): readonly KitAssetGroup[] {
  return [...groupBy(sortKitAssets(manifest, paths), (path) => kitAssetRole(manifest, path))]
    .map(([role, own]) => ({ role, paths: own }))
    .toSorted((one, other) => Number(one.role === "") - Number(other.role === ""));
}

/** The part a file plays: as the manifest says, or else as its name or first folder tells. */
function kitAssetRole({ kind, assets }: KitContents, path: string): string {
  const listed = assets.find((asset) => asset.path === path && asset.role !== "");
  if (listed) return listed.role;
  const file = baseName(path).toLowerCase();
  const name = file.includes(".") ? file.slice(0, file.lastIndexOf(".")) : file;
  const folder = path.includes("/") ? path.slice(0, path.indexOf("/")).toLowerCase() : undefined;
  const roles = kitRoles(kind);
  const role = roles.find((one) => folder === one || folder === `${one}s` || startsWithWord(name, one));
  return role ?? (roles.includes("turnaround") && startsWithWord(name, "sheet") ? "turnaround" : "");
}

function sortKitAssets(manifest: KitContents, paths: readonly string[]): readonly string[] {
  const roles = kitRoles(manifest.kind);
  const listed = new Map(manifest.assets.map(({ path }, index) => [path, index]));
  return paths
    .map((path) => {
      const role = roles.indexOf(kitAssetRole(manifest, path));
      return { path, role: role < 0 ? roles.length : role, place: listed.get(path) ?? listed.size };
    })
    .toSorted(
      (one, other) => one.role - other.role || one.place - other.place || (one.path < other.path ? -1 : 1),
    )
    .map(({ path }) => path);
}

/** "turnaround_front" does, "faces" doesn't start with "face". */
function startsWithWord(text: string, word: string): boolean {
  return text.startsWith(word) && !/^\p{L}/u.test(text.slice(word.length));
}
