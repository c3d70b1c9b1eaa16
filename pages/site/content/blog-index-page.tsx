import { DatedEntry } from "~/pages/ui/page-pieces.tsx";
import { EntryList } from "./entry-list.tsx";
import { blogPosts } from "./blog-posts.ts";

export function BlogIndexPage() {
  return (
    <EntryList title="Blog">
      {blogPosts.map(({ slug, title, date, dateLabel, summary, author }) => (
        <DatedEntry key={slug} date={date} dateLabel={dateLabel} title={title} slug={slug} summary={summary}>
          <p className="mt-4 text-sm text-fg-tertiary">By {author}</p>
        </DatedEntry>
      ))}
    </EntryList>
  );
}
