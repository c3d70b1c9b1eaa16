/*
 * Renders the changelog from a constant array in this module, through the same EntryList and
 * DatedEntry that the blog index uses. Entries appear in array order.
 */
import { DatedEntry } from "~/pages/ui/page-pieces.tsx";
import type { SitePage } from "../site-page.ts";
import { EntryList } from "./entry-list.tsx";

export const changelogPage: SitePage = {
  title: "Changelog | Zumo",
  description: "The latest updates and improvements to Zumo.",
  component: ChangelogPage,
};

/** `slug` names the post that tells more. */
const changelogEntries = [
  {
    date: "2026-11-03",
    dateLabel: "November 3, 2026",
    title: "Zumo launches",
    summary: "A creative team of AI agents with a computer of its own, in the Mac app and on iPhone.",
    slug: "meet-your-new-creative-team",
  },
] as const;

/**
 * The date is the key, so two entries can't share one. Spreading the entry hands all its fields to
 * DatedEntry as props, and their names must match.
 */
function ChangelogPage() {
  return (
    <EntryList title="Changelog">
      {changelogEntries.map((entry) => (
        <DatedEntry key={entry.date} {...entry} />
      ))}
    </EntryList>
  );
}
