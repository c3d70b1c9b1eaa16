import { composedName } from "~/packages/agreed/composed-name.ts";
import { shownName } from "~/pages/base/shown-name.ts";

// Paths are absolute and begin with "/"; "/" itself is the root.

export function parentPath(path: string): string {
  return path.slice(0, path.lastIndexOf("/")) || "/";
}

export function baseName(path: string): string {
  return path.slice(path.lastIndexOf("/") + 1);
}

/** What a path is called on the screen. Never a part of another path. */
export function shownNameOf(path: string): string {
  return shownName(baseName(path));
}

export function joinPath(folder: string, name: string): string {
  return folder === "/" ? `/${name}` : `${folder}/${name}`;
}

/** Equal for paths that a Mac's disk takes for the same. */
export function diskPathKey(path: string): string {
  return composedName(path).toLowerCase();
}

/** "clip.mov" with 2 is "clip 2.mov". A dot at the very start begins no extension. */
export function numberedName(name: string, number: number): string {
  if (number === 1) return name;
  const dot = name.lastIndexOf(".");
  return dot > 0 ? `${name.slice(0, dot)} ${number}${name.slice(dot)}` : `${name} ${number}`;
}
