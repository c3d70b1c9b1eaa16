// The little that is asked of the XML in office files. They come from anywhere, so nothing here takes longer than one
// pass over the text.

interface XmlTag {
  /** It ends an element. */
  readonly close: boolean;
  /** Without its namespace. */
  readonly name: string;
  /** As written; an empty element's end in "/". */
  readonly attributes: string;
  readonly start: number;
  readonly end: number;
}

interface Relationship {
  readonly type: string;
  /** The path of a part in the same file. */
  readonly target: string;
}

/** The tags in order. Comments have to be gone already. */
export function* xmlTags(text: string): Generator<XmlTag, void> {
  const opening = /<(\/?)(?:[\w.-]+:)?([\w.-]+)/g;
  for (let found = opening.exec(text); found; found = opening.exec(text)) {
    const from = opening.lastIndex;
    const end = endOfTag(text, from);
    if (end < 0) return;
    yield {
      close: found[1] !== "",
      name: found[2]!,
      attributes: text.slice(from, end - 1),
      start: found.index,
      end,
    };
    opening.lastIndex = end;
  }
}

/** A comment that never ends hides the rest. */
export function stripXmlComments(text: string): string {
  return text.replace(/<!--[\s\S]*?(?:-->|$)/g, "");
}

/** The first attribute of each name. */
export function xmlAttributes(text: string): ReadonlyMap<string, string> {
  const attributes = new Map<string, string>();
  for (const [, name, double, single] of text.matchAll(
    /(?<![\w.:-])([\w.:-]+)\s*=\s*(?:"([^"]*)"|'([^']*)')/g,
  ))
    if (!attributes.has(name!)) attributes.set(name!, decodeXmlEntities(double ?? single ?? ""));
  return attributes;
}

/** Which relationship an element refers to; the namespace before ":id" is the file's own choice. */
export function relationshipIdOf(attributes: string): string {
  return [...xmlAttributes(attributes)].find(([name]) => name.endsWith(":id"))?.[1] ?? "";
}

/** Where the relationships of a part are written down. */
export function relsPathOf(part: string): string {
  const name = part.lastIndexOf("/") + 1;
  return `${part.slice(0, name)}_rels/${part.slice(name)}.rels`;
}

/** The relationships of the part at `owner` to other parts of the file, by id. */
export function readRelationships(text: string, owner: string): ReadonlyMap<string, Relationship> {
  const relationships = new Map<string, Relationship>();
  for (const tag of xmlTags(text)) {
    if (tag.close || tag.name !== "Relationship") continue;
    const attributes = xmlAttributes(tag.attributes);
    const target = attributes.get("Target");
    if (target === undefined || attributes.get("TargetMode") === "External") continue;
    relationships.set(attributes.get("Id") ?? "", {
      type: attributes.get("Type") ?? "",
      target: resolvePartPath(owner, target),
    });
  }
  return relationships;
}

function resolvePartPath(owner: string, target: string): string {
  if (target.startsWith("/")) return target.slice(1);
  const path = owner.split("/").slice(0, -1);
  for (const segment of target.split("/"))
    if (segment === "..") path.pop();
    else if (segment !== ".") path.push(segment);
  return path.join("/");
}

const namedCharacters: Readonly<Record<string, string>> = {
  amp: "&",
  lt: "<",
  gt: ">",
  quot: '"',
  apos: "'",
};
const highestCodePoint = 0x10_ff_ff;

/** What XML itself doesn't know stays as it was written. */
export function decodeXmlEntities(text: string): string {
  return text.replace(
    /&(?:#(\d+)|#[xX]([\da-fA-F]+)|(amp|lt|gt|quot|apos));/g,
    (written, decimal?: string, hexadecimal?: string, name?: string) => {
      if (name) return namedCharacters[name]!;
      const code = decimal ? Number.parseInt(decimal, 10) : Number.parseInt(hexadecimal!, 16);
      return code <= highestCodePoint ? String.fromCodePoint(code) : written;
    },
  );
}

/** Past the ">" that ends a tag, which may stand in a quoted value, too; -1 when there is none. */
function endOfTag(text: string, from: number): number {
  const stop = /["'>]/g;
  stop.lastIndex = from;
  for (let found = stop.exec(text); found; found = stop.exec(text)) {
    if (found[0] === ">") return stop.lastIndex;
    const closing = text.indexOf(found[0], stop.lastIndex);
    if (closing < 0) return -1;
    stop.lastIndex = closing + 1;
  }
  return -1;
}
