/*
 * Lists the blog posts by mapping blogPosts to dated entries inside EntryList. Nothing sorts them,
 * so the order of the array is the order on the page.
 */
import { DatedEntry } from "~/pages/ui/page-pieces.tsx";
import type { SitePage } from "../site-page.ts";
import { blogPosts } from "./blog-posts.ts";
import { EntryList } from "./entry-list.tsx";

export const blogIndexPage: SitePage = {
  title: "Blog | Zumo",
  description: "Ideas, stories, and notes from the team at Zumo.",
  component: BlogIndexPage,
};

/**
 * The slug is the React key, so no two posts may share one. The Markdown body isn't used here,
 * only the summary and a line for the author.
 */
function BlogIndexPage() {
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
