import { baseName } from "../path-names.ts";

export const kitManifestName = "kit.json";

const ending = ".kit";
const sharedStart = "shared:/";
const longestPath = 4096;

/** A kit that another one draws on. */
export interface KitUsePath {
  /** It lies among the files that the whole organization shares. */
  readonly shared: boolean;
  readonly path: string;
}

export function isKitName(name: string): boolean {
  return name.length > ending.length && name.toLowerCase().endsWith(ending);
}

/** A kit goes by its name without the ending that makes a folder one. */
export function kitDisplayName(name: string): string {
  return isKitName(name) ? name.slice(0, -ending.length).trim() : name;
}

/** The kit that a path lies in; a kit doesn't lie in itself. */
export function kitOfPath(path: string): { readonly kit: string; readonly name: string } | undefined {
  const names = path.split("/").filter(Boolean);
  const at = names.slice(0, -1).findLastIndex(isKitName);
  return at < 0
    ? undefined
    : { kit: `/${names.slice(0, at + 1).join("/")}`, name: kitDisplayName(names[at]!) };
}

/** Whether a manifest may name a file like this: one in the kit, by its path from there. */
export function isKitFilePath(path: string): boolean {
  return isPlainPath(path) && path.split("/").every((name) => !["", ".", ".."].includes(name));
}

/** Whether a manifest may name another kit like this: by its path from there, or among what is shared. */
export function isKitReference(text: string): boolean {
  if (!isKitName(baseName(text))) return false;
  return text.startsWith(sharedStart)
    ? isKitFilePath(text.slice(sharedStart.length))
    : isPlainPath(text) && !text.split("/").includes("");
}

/** "../Harbor.kit" from the kit "/Kits/Hero.kit" is "/Kits/Harbor.kit". */
export function resolveKitUse(kitPath: string, reference: string): KitUsePath {
  if (reference.startsWith(sharedStart))
    return { shared: true, path: `/${reference.slice(sharedStart.length)}` };
  const names = kitPath.split("/").filter(Boolean);
  for (const name of reference.split("/"))
    if (name === "..") names.pop();
    else if (name !== ".") names.push(name);
  return { shared: false, path: `/${names.join("/")}` };
}

function isPlainPath(path: string): boolean {
  return path !== "" && path.length <= longestPath && !/[\\\0]/.test(path);
}
