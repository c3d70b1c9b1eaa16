import { encodeLinkPath } from "./link-path.ts";
import { shownName } from "./shown-name.ts";

/** Skills, apps and files mentioned in a message: "[label](kind:reference)" in its plain text. */
export interface MentionLink {
  readonly kind: "skill" | "app" | "file";
  readonly label: string;
  /** the skill's name, the app's id or the file's path */
  readonly ref: string;
}

const labelLimit = 200;
const reference = String.raw`[^\s()<>]+`;
const mentionPattern = new RegExp(
  String.raw`\[((?:\\\P{Cc}|[^\\[\]\p{Cc}]){1,${labelLimit}})\]\(((?:skill|app|file):${reference})\)`,
  "gu",
);
const targetPattern = new RegExp(`^(skill|app|file):(${reference})$`, "u");

/** Tells the target of a mention from that of any other link. */
export const mentionSchemePattern = /^(?:skill|app|file):/;

export function formatMentionLink({ kind, label, ref }: MentionLink): string {
  const cut = Array.from(label.replace(/\p{Cc}/gu, " "))
    .slice(0, labelLimit)
    .join("");
  return `[${cut.replace(/[\\[\]]/g, String.raw`\$&`)}](${kind}:${encodeLinkPath(ref)})`;
}

/** What "Try skill" and the skill pickers insert. */
export function skillMentionText(name: string): string {
  return `${formatMentionLink({ kind: "skill", label: name, ref: name })} `;
}

/** The mention that a link's target and label stand for, if they do. */
export function parseMentionLink(href: string, label: string): MentionLink | undefined {
  const [, kind, encoded] = targetPattern.exec(href) ?? [];
  const ref = encoded && decode(encoded);
  const trimmed = shownName(label).trim();
  return ref && trimmed ? { kind: kind as MentionLink["kind"], label: trimmed, ref } : undefined;
}

/** The text as mentions and the plain texts between them, in order. */
export function splitMentions(text: string): readonly (string | MentionLink)[] {
  const parts: (string | MentionLink)[] = [];
  let from = 0;
  for (const match of text.matchAll(mentionPattern)) {
    const mention = parseMentionLink(match[2]!, match[1]!.replace(/\\(.)/gsu, "$1"));
    if (!mention) continue;
    if (match.index > from) parts.push(text.slice(from, match.index));
    parts.push(mention);
    from = match.index + match[0].length;
  }
  if (from < text.length) parts.push(text.slice(from));
  return parts;
}

/** "/name" for a skill, "@label" for an app or a file. */
export function mentionsToPlainText(text: string): string {
  return splitMentions(text)
    .map((part) => {
      if (typeof part === "string") return part;
      return part.kind === "skill" ? `/${part.ref}` : `@${part.label}`;
    })
    .join("");
}

function decode(encoded: string): string | undefined {
  try {
    return decodeURIComponent(encoded);
  } catch {
    return undefined;
  }
}
