/**
 * Turns the text of a link into a plain record, or into nothing. parseAppLink cuts off the
 * fragment, separates path and query, and lets the scheme choose the reader. A place is read
 * leniently: a bad part is dropped and the rest still leads somewhere. A file needs a valid
 * repository and path, and only its query values may be dropped. Links that finish a connection
 * have a reader of their own, because their scheme is given by the caller.
 */
const longestLinkBytes = 4096;
const uuid = /^[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}$/;
const shortId = /^[0-9a-f]{32}$/;
/**
 * Up to 64 characters, the first a letter or digit.
 */
const settingsSegment = /^[a-z0-9][a-z0-9-]{0,63}$/;
/**
 * Also gives PlaceLink its panel type, so a name added here is both read and typed.
 */
const panels = ["tasks", "files", "activity"] as const;

/** A place of the app; empty when the link names no workspace. */
export interface PlaceLink {
  readonly workspace?: string;
  readonly space?: string;
  readonly chat?: string;
  readonly task?: string;
  readonly approval?: string;
  readonly question?: string;
  readonly panel?: (typeof panels)[number];
  readonly settings?: readonly string[];
}

/** A file or folder of a repository; a folder's path ends in "/". */
export interface FileLink {
  readonly repo: string;
  readonly path: string;
  readonly node?: string;
  readonly rev?: string;
  readonly t?: number;
}

/** Reads "zumo://" and "zmfs://" links; anything else gives nothing. */
export function parseAppLink(text: string): { place: PlaceLink } | { file: FileLink } | undefined {
  // Counts UTF-8 bytes, not characters, before any other work is done on the text.
  if (new TextEncoder().encode(text).length > longestLinkBytes) return undefined;
  // Both schemes are seven characters long, so one cut serves for either.
  const scheme = text.slice(0, 7).toLowerCase();
  const [rest = ""] = text.slice(7).split("#", 1);
  const queryAt = rest.indexOf("?");
  const path = queryAt < 0 ? rest : rest.slice(0, queryAt);
  const query = queryAt < 0 ? "" : rest.slice(queryAt + 1).toLowerCase();
  // A place is lowered as a whole, since its patterns accept only small letters. A file's path
  // goes on unchanged, because its names keep their case.
  if (scheme === "zumo://") return { place: parsePlace(path.toLowerCase(), query) };
  if (scheme !== "zmfs://") return undefined;
  const file = parseFile(path, query);
  return file && { file };
}

/** The link that ends the connection to an outside service, under the app's own scheme. */
export function connectionsFinishLink(
  link: string,
  scheme: string | undefined,
): { readonly attempt: string; readonly ticket: string } | undefined {
  // Only the comparison is lowered; the query is cut from the original link, so the ticket keeps
  // its case.
  if (!scheme || !link.toLowerCase().startsWith(`${scheme.toLowerCase()}://connections/finish?`))
    return undefined;
  const query = new URLSearchParams(link.slice(link.indexOf("?") + 1));
  return { attempt: query.get("attempt") ?? "", ticket: query.get("ticket") ?? "" };
}

function parsePlace(path: string, query: string): PlaceLink {
  // "w/W/chat/C/task/T" fills all six names; missing parts become empty text, which no pattern
  // accepts.
  const [lead, workspace = "", kind = "", id = "", below = "", task = ""] = path.split("/");
  if (lead !== "w" || !uuid.test(workspace)) return {};
  const panel = panels.find((name) => name === kind);
  if (panel) return { workspace, panel };
  if (kind === "settings") return { workspace, settings: settingsOf([id, below]) };
  if (!uuid.test(id)) return { workspace };
  if (kind === "space") return { workspace, space: id };
  if (kind !== "chat") return { workspace };
  const approval = queryValue(query, "approval");
  const question = queryValue(query, "question");
  // At most one of approval and question is given, the approval first. A failed test spreads
  // false, which adds no field.
  return {
    workspace,
    chat: id,
    ...(below === "task" && uuid.test(task) && { task }),
    ...(uuid.test(approval) ? { approval } : uuid.test(question) && { question }),
  };
}

function settingsOf(segments: readonly string[]): readonly string[] {
  // Cuts at the first segment that doesn't fit, and a missing one counts as such: "organization"
  // and "" leave just "organization".
  const end = segments.findIndex((segment) => !settingsSegment.test(segment));
  return end < 0 ? segments : segments.slice(0, end);
}

function parseFile(path: string, query: string): FileLink | undefined {
  const [first = "", ...segments] = path.split("/");
  const repo = first.toLowerCase();
  if (!shortId.test(repo)) return undefined;
  // A slash at the end leaves an empty last segment. It is taken off before the names are checked,
  // or every folder would be refused.
  const isFolder = segments.at(-1) === "";
  const names = (isFolder ? segments.slice(0, -1) : segments).map(decodeSegment);
  if (names.includes("")) return undefined;
  const node = queryValue(query, "node");
  const rev = queryValue(query, "rev");
  const t = queryValue(query, "t");
  // "Art/a%20b/" becomes "/Art/a b/". With no names the path is "/", whether or not the link ended
  // in a slash.
  return {
    repo,
    path: `/${names.join("/")}${isFolder && names.length ? "/" : ""}`,
    ...(shortId.test(node) && { node }),
    ...(shortId.test(rev) && { rev }),
    ...(/^\d{1,10}$/.test(t) && { t: Number(t) }),
  };
}

/** The empty text stands for a segment that no file can have. */
function decodeSegment(segment: string): string {
  try {
    // Decoding comes after the split, so an encoded slash is seen inside its name and refused, as
    // are encoded dots. NFC gives a letter with an accent one spelling, however it was typed.
    const name = decodeURIComponent(segment).normalize("NFC");
    return name === "." || name === ".." || name.includes("/") ? "" : name;
  } catch {
    return "";
  }
}

/**
 * Takes the first match and doesn't decode it, which is enough for the ids and digits that callers
 * accept.
 */
function queryValue(query: string, key: string): string {
  const part = query.split("&").find((candidate) => candidate.startsWith(`${key}=`));
  return part?.slice(key.length + 1) ?? "";
}
