import type { ListSkillsResponse } from "~/packages/api/gen/zumo/context/v1/context_pb.ts";
import { invalidSkills } from "./skill-queries.ts";

export type SkillListing = Pick<ListSkillsResponse, "skills" | "diagnostics">;

const skillLimit = 32;

/**
 * The skills that a chat knows no more than the names of, as it keeps only so many in mind. The listings are those
 * that it reads, the most specific first; as long as one is missing nothing can be told.
 */
export function skillsKnownByNameOnly(listings: readonly (SkillListing | undefined)[]): readonly string[] {
  const seen = new Set<string>();
  const nameOnly: string[] = [];
  let kept = 0;
  for (const listing of listings) {
    if (!listing) return [];
    const names = inOrder(listing);
    for (const [position, { name, isReadable }] of names.entries()) {
      if (seen.has(name) || !isReadable) continue;
      if (position < skillLimit && kept < skillLimit) kept += 1;
      else nameOnly.push(name);
    }
    for (const { name } of names) seen.add(name);
  }
  return nameOnly;
}

/** What a scope's chats can't keep in mind, in words. */
export function knownByNameText(scope: string, names: readonly string[]): string {
  const isOne = names.length === 1;
  const more = names.length > 3 ? ` and ${names.length - 3} more` : "";
  return [
    `${scope} can’t keep all these skills in mind.`,
    isOne ? "One is known by name only:" : `${names.length} are known by name only:`,
    `${names.slice(0, 3).join(", ")}${more}.`,
    `Name ${isOne ? "it" : "one"} with / to be sure it’s used.`,
  ].join(" ");
}

/** As the service reads the folders: by their names with the slash after them. */
function inOrder(listing: SkillListing) {
  const names = [
    ...listing.skills.map(({ name }) => ({ name, isReadable: true })),
    ...invalidSkills(listing).map(({ name }) => ({ name, isReadable: false })),
  ];
  return names.toSorted((one, other) => (`${one.name}/` < `${other.name}/` ? -1 : 1));
}
