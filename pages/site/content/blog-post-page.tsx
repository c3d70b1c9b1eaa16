/*
 * Shows a single blog post and builds the head data for it. The component reads the post from its
 * route's loader data, while blogHead gets the post as an argument, so the two share no state.
 */
import { getRouteApi, Link } from "@tanstack/react-router";
import { siteOrigin } from "~/packages/agreed/site-origin.ts";
import { ArticleMain } from "~/pages/ui/article.tsx";
import { BackIcon, iconSize } from "~/pages/ui/icons.tsx";
import MarkdownBody from "~/pages/ui/markdown-body.tsx";
import { siteHead, type SiteHead } from "../head.ts";
import type { BlogPost } from "./blog-posts.ts";

/**
 * A route id, not an address: the pathless "_marketing" segment never shows in the URL. The route
 * is found by this string instead of an import of its definition, so the id must change along with
 * the route.
 */
const route = getRouteApi("/_marketing/blog/$slug");

export function BlogPostPage() {
  const { title, date, dateLabel, author, body } = route.useLoaderData();
  return (
    <ArticleMain>
      <article>
        <Link
          to="/blog"
          className="-ms-1 mb-8 inline-flex min-h-11 items-center gap-1 text-sm text-fg-secondary transition-colors over:text-accent-fg"
        >
          <BackIcon size={iconSize.md} aria-hidden />
          All posts
        </Link>
        <header>
          <h1 className="text-balance">{title}</h1>
          <p>
            <time dateTime={date}>{dateLabel}</time> · By {author}
          </p>
        </header>
        <div className={bodyClass}>
          <MarkdownBody text={body} />
        </div>
      </article>
    </ArticleMain>
  );
}

/**
 * The slug "meet-your-new-creative-team" gives the path "/blog/meet-your-new-creative-team" and
 * the title "Meet your new creative team | Zumo". The last argument describes the post in
 * schema.org terms, with a headline that leaves out the suffix.
 */
export function blogHead(post: BlogPost): SiteHead {
  return siteHead(`/blog/${post.slug}`, `${post.title} | Zumo`, post.summary, {
    "@type": "BlogPosting",
    headline: post.title,
    description: post.summary,
    datePublished: post.date,
    author: { "@type": "Person", name: post.author },
    publisher: { "@type": "Organization", name: "Zumo", url: siteOrigin },
  });
}

/**
 * The rendered Markdown is styled from the wrapper through descendant selectors, as MarkdownBody
 * is given only the text. The join puts a space between the last class of one string and the first
 * of the next.
 */
const bodyClass = [
  "[&_strong]:font-semibold [&_strong]:text-fg [&_a]:underline [&_a]:underline-offset-3 [&_a]:over:text-accent-fg",
  "[&_blockquote]:border-s [&_blockquote]:border-line-strong [&_blockquote]:ps-5",
  "[&_h3]:mt-8 [&_h3]:mb-3 [&_hr]:my-10 [&_img]:my-8 [&_img]:rounded-2xl",
].join(" ");
