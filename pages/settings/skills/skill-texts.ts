import { slugify } from "~/pages/api/slug.ts";

const longestSkillName = 64;

/** A typed name as the name of a skill. A trailing hyphen stays, so that it can be typed on. */
export function skillSlug(name: string): string {
  return slugify(name, longestSkillName);
}

/** A Markdown text without the block of facts that leads it. */
export function stripFrontMatter(text: string): string {
  const lines = text.replaceAll("\r\n", "\n");
  const end = lines.startsWith("---\n") ? lines.indexOf("\n---\n", 3) : -1;
  return end < 0 ? text : lines.slice(end + 5);
}

/** The instructions without what the screen around them tells already: the facts and the title. */
export function skillBody(text: string): string {
  return stripFrontMatter(text).replace(/^\s*# [^\n]*(?:\n|$)(?:[^\S\n]*\n)*/, "");
}

export function firstSentence(text: string): string {
  return /^.*?[.!?](?=\s|$)/s.exec(text)?.[0] ?? text;
}

export function firstBulletItems(text: string): readonly string[] {
  return text
    .split("\n")
    .flatMap((line) => /^\s*[-*]\s+(\S.*)/s.exec(line)?.[1]?.trimEnd() ?? [])
    .slice(0, 3);
}
