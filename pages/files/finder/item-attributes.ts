// How the Finder marks in the page what stands for files, folders and places, and finds it again.

const itemSelector = "[data-file-id]";
const placeSelector = "[data-place]";
const rowSelector = "[data-index]";
const fileSelector = "[data-file-path]";
const folderSelector = "[data-folder-path]";
/** What has the focus in a part of the Finder while the row that is to have it isn't drawn. */
const partSelectors = { list: ".library-results", tree: "[role=tree]" } as const;

/** An item of the list, by its place among all items. */
export function itemAttributes(id: string, index: number) {
  return { "data-file-id": id, "data-index": index };
}

/** An item that is a place, as the drag that it refuses has to know. */
export function placeAttributes(id: string) {
  return { "data-place": id };
}

/** A row of any long list. */
export function rowAttributes(index: number) {
  return { "data-index": index };
}

/** Something with the menu of a file of the place on screen. */
export function fileAttributes(path: string | undefined) {
  return { "data-file-path": path };
}

/** A folder of the place on screen that takes what is dropped on it. */
export function folderAttributes(path: string | undefined, over: string | undefined) {
  return { "data-folder-path": path, "data-over": (path !== undefined && over === path) || undefined };
}

export function placeAt(target: EventTarget | null): string | undefined {
  return closest(target, placeSelector)?.dataset["place"];
}

export function isOnItem(target: EventTarget | null): boolean {
  return closest(target, itemSelector) !== null;
}

/** The items that are drawn, by their ids. */
export function itemsIn(list: HTMLElement): readonly (readonly [id: string, item: HTMLElement])[] {
  return [...list.querySelectorAll<HTMLElement>(itemSelector)].map((item) => [item.dataset["fileId"]!, item]);
}

export function filePathAt(target: EventTarget | null): string | undefined {
  return closest(target, fileSelector)?.dataset["filePath"];
}

/** The folders around something in the page, the nearest first. */
export function folderPathsAround(target: EventTarget | null): readonly string[] {
  const paths: string[] = [];
  let folder = closest(target, folderSelector);
  while (folder) {
    paths.push(folder.dataset["folderPath"]!);
    folder = closest(folder.parentElement, folderSelector);
  }
  return paths;
}

export function partOf(finder: HTMLElement | null, part: keyof typeof partSelectors): HTMLElement | null {
  return finder?.querySelector<HTMLElement>(partSelectors[part]) ?? null;
}

/** What scrolls around a list. It is looked up, as a ref to it isn't set yet when the list first shows. */
export function scrollerOf(list: HTMLElement): HTMLElement | null {
  return list.closest<HTMLElement>(partSelectors.list);
}

export function indexAt(target: EventTarget | null | undefined): number | undefined {
  const row = closest(target, rowSelector);
  return row ? Number(row.dataset["index"]) : undefined;
}

export function rowsOf(list: HTMLElement): readonly HTMLElement[] {
  return [...list.querySelectorAll<HTMLElement>(rowSelector)];
}

export function rowAt(list: HTMLElement, index: number): HTMLElement | undefined {
  return list.querySelector<HTMLElement>(`[data-index="${index}"]`) ?? undefined;
}

/** What takes the focus for a row: itself, or its first button. */
export function focusRow(row: HTMLElement, options?: FocusOptions): void {
  (row.matches("button, [tabindex]") ? row : row.querySelector("button"))?.focus(options);
}

function closest(target: EventTarget | null | undefined, selector: string): HTMLElement | null {
  return target instanceof Element ? target.closest<HTMLElement>(selector) : null;
}
