/*
 * Turns the text of a kit.json into a manifest that can be shown as it is, plus a message for
 * people. The text is first read into typed fields, then checked for format, paths and references;
 * a failure in either step gives up the whole file and leaves defaults made from the folder's
 * name. What passes is tidied and cut to the limits, and the cuts are told in the message, so a
 * problem doesn't always mean that the manifest was dropped.
 */
import { isRecord } from "~/pages/base/records.ts";
import { isKitKind, type KitKind } from "~/pages/repositories/kinds/kit-kinds.ts";
import { isKitFilePath, isKitReference, kitDisplayName } from "~/pages/repositories/kinds/kit-paths.ts";

/** What a kit's kit.json says about it. */
export interface KitManifest {
  readonly kind: KitKind;
  readonly name: string;
  readonly description: string;
  /** A file in the kit; empty for none. */
  readonly cover: string;
  readonly assets: readonly KitAsset[];
  readonly uses: readonly KitUse[];
}

interface KitAsset {
  readonly path: string;
  /**
   * Trimmed and in lower case once parsed, so it can be compared with the role names; empty leaves
   * the role to be told from the path.
   */
  readonly role: string;
  readonly note: string;
}

/** Another kit that this one draws on. */
interface KitUse {
  readonly kit: string;
  readonly note: string;
}

interface ParsedKit {
  readonly manifest: KitManifest;
  /** What is wrong with the file, for people to read; empty when it is fine. */
  readonly problem: string;
}

/**
 * The texts count in characters, the lists in items.
 */
const limits = { name: 100, description: 2000, assets: 500, note: 500, role: 40, uses: 100 } as const;
const mostPropsBytes = 8 * 1024;

const shapeProblem = `kit.json must be one JSON object, such as {"kind": "character", "description": "…"}`;

/** A manifest that can't be used leaves what the folder's name tells. */
export function parseKitManifest(folderName: string, text?: string): ParsedKit {
  const defaults: KitManifest = {
    kind: "other",
    name: kitDisplayName(folderName),
    description: "",
    cover: "",
    assets: [],
    uses: [],
  };
  // A kit without a manifest is normal, so it gets the defaults and no problem.
  if (text === undefined) return { manifest: defaults, problem: "" };
  const read = readManifest(text);
  const problem = read ? problemOf(read) : shapeProblem;
  // One bad field drops the good ones too, so a manifest is never half applied.
  if (!read || problem) return { manifest: defaults, problem };

  // A set, so that a limit passed by hundreds of items is told once. It keeps the order of adding,
  // which makes the order of the fields below the order in the message.
  const notes = new Set<string>();
  const cut = (value: string, most: number, note: string): string => {
    // Splits by code points, so that a cut can't leave half of a surrogate pair.
    const characters = Array.from(value);
    if (characters.length <= most) return value;
    notes.add(note);
    return characters.slice(0, most).join("");
  };
  const first = <Item>(items: readonly Item[], most: number, note: string): readonly Item[] => {
    if (items.length > most) notes.add(note);
    return items.slice(0, most);
  };
  const noteOf = (value: string): string => cut(value, limits.note, `each note to ${limits.note} characters`);
  // " Prop " becomes "prop" before it is looked up; an unknown kind becomes "other" without a
  // problem.
  const kind = read.kind.trim().toLowerCase();
  const manifest: KitManifest = {
    kind: isKitKind(kind) ? kind : "other",
    name: cut(read.name.trim() || defaults.name, limits.name, `name to ${limits.name} characters`),
    description: cut(read.description, limits.description, `description to ${limits.description} characters`),
    cover: read.cover,
    assets: first(read.assets, limits.assets, `assets to ${limits.assets}`).map(({ path, role, note }) => ({
      path,
      role: cut(role.trim().toLowerCase(), limits.role, `each role to ${limits.role} characters`),
      note: noteOf(note),
    })),
    uses: first(read.uses, limits.uses, `uses to ${limits.uses}`).map(({ kit, note }) => ({
      kit,
      note: noteOf(note),
    })),
  };
  // Measured on the raw text, since parsing loses the spacing that counts towards the size. Props
  // have no field in the manifest, so this adds to the message alone.
  if (propsByteLength(text) > mostPropsBytes) notes.add("props to nothing, as they are over 8 KiB");
  return {
    manifest,
    problem: notes.size > 0 ? `kit.json runs long, so Zumo cut ${[...notes].join(", ")}` : "",
  };
}

/** The size of the manifest's "props" as they are written, however they are laid out. */
export function propsByteLength(text: string): number {
  // Depth 1 is inside the outermost object. The word is the last string seen there, and becomes
  // the key once a colon follows it.
  let depth = 0;
  let word = "";
  let key = "";
  let start = 0;
  let length = 0;
  // Strings match as a whole, so brackets, commas and colons within them are not taken for
  // structure. Numbers, true, false and null are skipped, as they change nothing here.
  for (const { 0: token, index } of text.matchAll(/"[^"\\]*(?:\\.[^"\\]*)*"|[{}[\],:]/gs)) {
    // Tested before the depth changes, so the brace that closes the outermost object still ends
    // its last field.
    const isEnd = depth === 1 && (token === "," || token === "}");
    // For {"props": {}} the slice runs from 9 to 12 and is trimmed to "{}", so 2 bytes. A later
    // props overwrites an earlier one, as in fieldsOf.
    if (isEnd && key === "props") length = new TextEncoder().encode(text.slice(start, index).trim()).length;
    if (isEnd) key = "";
    if (token === "{" || token === "[") depth += 1;
    else if (token === "}" || token === "]") depth -= 1;
    else if (depth === 1 && token === ":") {
      key = word;
      start = index + 1;
    } else if (depth === 1 && token !== ",") word = String(JSON.parse(token)).toLowerCase();
  }
  return length;
}

type ReadManifest = Readonly<Record<"kind" | "name" | "description" | "cover", string>> & {
  readonly format: number;
  readonly assets: readonly KitAsset[];
  readonly uses: readonly KitUse[];
  readonly props: unknown;
};

/** The texts of the file as they are; nothing when something in it has another type than it must. */
function readManifest(text: string): ReadManifest | undefined {
  try {
    const value: unknown = JSON.parse(text);
    const facts = fieldsOf(value);
    // Without a format it is 0, which problemOf lets pass like 1. A 2 is told as a wrong format
    // there, while 1.5 or "1" fails here as a wrong shape.
    const format = facts.get("format") ?? 0;
    if (typeof format !== "number" || !Number.isInteger(format)) return undefined;
    return {
      format,
      kind: textIn(facts, "kind"),
      name: textIn(facts, "name"),
      description: textIn(facts, "description"),
      cover: textIn(facts, "cover"),
      assets: itemsIn(facts, "assets").map((asset) => ({
        path: textIn(asset, "path"),
        role: textIn(asset, "role"),
        note: textIn(asset, "note"),
      })),
      uses: itemsIn(facts, "uses").map((use) => ({ kit: textIn(use, "kit"), note: textIn(use, "note") })),
      props: facts.get("props"),
    };
  } catch {
    // Broken JSON and the type errors thrown by the helpers end up here alike, and are told as one
    // shape problem.
    return undefined;
  }
}

type Fields = ReadonlyMap<string, unknown>;

/** Keys count in any case, the last of them most; nothing stands for no fields. */
function fieldsOf(value: unknown): Fields {
  if (value !== null && !isRecord(value)) throw new TypeError("Not an object.");
  return new Map(Object.entries(value ?? {}).map(([key, field]) => [key.toLowerCase(), field]));
}

function textIn(fields: Fields, key: string): string {
  // A null counts as left out, here and in itemsIn; another type throws and so refuses the file.
  const value = fields.get(key) ?? "";
  if (typeof value !== "string") throw new TypeError("Not a text.");
  return value;
}

function itemsIn(fields: Fields, key: string): readonly Fields[] {
  const value = fields.get(key) ?? [];
  if (!Array.isArray(value)) throw new TypeError("Not a list.");
  return value.map(fieldsOf);
}

/**
 * Tells the first problem it meets, so people may fix one and then see the next.
 */
function problemOf({ format, cover, assets, uses, props }: ReadManifest): string {
  if (format !== 0 && format !== 1) return "kit.json: format must be 1";
  if (cover && !isKitFilePath(cover))
    return `kit.json: cover "${cover}" must be a file in the kit, such as turnaround.png`;
  const asset = assets.find(({ path }) => !isKitFilePath(path));
  if (asset) return `kit.json: asset "${asset.path}" must be a file in the kit, such as outfits/climbing.png`;
  const use = uses.find(({ kit }) => !isKitReference(kit));
  if (use)
    return `kit.json: uses "${use.kit}" must name a kit by its path from this one, such as ../Harbor.kit, or in Shared, such as shared:/Kits/Acme.kit`;
  if (props !== undefined && !isRecord(props)) return "kit.json: props must be a JSON object";
  return "";
}
