import { DatedEntry } from "~/pages/ui/page-pieces.tsx";
import { EntryList } from "./entry-list.tsx";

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

export function ChangelogPage() {
  return (
    <EntryList title="Changelog">
      {changelogEntries.map((entry) => (
        <DatedEntry key={entry.date} {...entry} />
      ))}
    </EntryList>
  );
}
