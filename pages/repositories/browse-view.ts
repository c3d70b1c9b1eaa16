import { isRecord } from "~/pages/base/records.ts";
import { searchValidators as is } from "~/pages/base/search-validators.ts";

/** How the file browser shows a folder. */
export interface BrowseView {
  readonly layout: "grid" | "list";
  readonly sort: "name" | "modified" | "kind" | "size";
  readonly reverse: boolean;
  readonly hidden: boolean;
  readonly kind: "all" | "folders" | "images" | "video" | "documents";
}

/** Where the file browser is, and how it shows that place. */
export interface Browse {
  readonly project?: string;
  readonly folder?: string;
  readonly file?: string;
  readonly view?: Partial<BrowseView>;
}

export const browseViewDefaults: BrowseView = {
  layout: "grid",
  sort: "name",
  reverse: false,
  hidden: false,
  kind: "all",
};

const viewFields = {
  layout: is.oneOf("grid", "list"),
  sort: is.oneOf("name", "modified", "kind", "size"),
  reverse: is.boolean,
  hidden: is.boolean,
  kind: is.oneOf("all", "folders", "images", "video", "documents"),
};

/** Keeps only what differs from the defaults, so that addresses stay short. */
export function parseBrowseView(value: unknown): Browse | undefined {
  if (!isRecord(value)) return undefined;
  const given = is.object(viewFields)(value["view"]);
  const view = Object.fromEntries(
    Object.entries(given).filter(
      ([key, chosen]) => chosen !== undefined && chosen !== browseViewDefaults[key as keyof BrowseView],
    ),
  );
  const browse = Object.entries({
    project: is.string(value["project"]),
    folder: is.string(value["folder"]),
    file: is.string(value["file"]),
    view: Object.keys(view).length ? view : undefined,
  }).filter(([, part]) => part !== undefined);
  return browse.length ? Object.fromEntries(browse) : undefined;
}

export function withBrowseDefaults(browse: Browse | undefined): Browse & { readonly view: BrowseView } {
  return { ...browse, view: { ...browseViewDefaults, ...browse?.view } };
}
