/*
 * Renders the research page from two lists: drafts and releases. The drafts are walked twice,
 * first as rows with a title and summary, then as full articles further down the same page. A
 * draft's id ties the two together, as the link in the row and as the anchor of the article.
 * Releases appear once, as cards without links, marked as previews. Everything is on one page, so
 * reading a draft loads no other route.
 */
import { DownIcon, ExternalIcon, iconSize } from "~/pages/ui/icons.tsx";
import { Lead, PageTitle, SectionTitle } from "../pieces/headings.tsx";
import { arrowLinkClass } from "../pieces/links.tsx";
import { Copy } from "../pieces/sections.tsx";
import { SiteMain } from "../pieces/site-main.tsx";
import type { SitePage } from "../site-page.ts";
import { researchDrafts, researchReleases } from "./research.ts";

/**
 * The title and description are also written under "/research" in the site's page table, and the
 * two should stay the same.
 */
export const researchPage: SitePage = {
  title: "Research | Zumo",
  description: "Technical articles, models, evaluations, and data from Zumo’s work on agents.",
  component: ResearchPage,
};

/**
 * Used by the summary rows and by the articles, so that both keep the same two columns: from the
 * md width up, a narrow one for the category and one 2.2 times as wide for the text. Below that
 * width they stack. The articles add more vertical padding to it.
 */
const rowClass = "grid gap-x-10 gap-y-3 border-t border-line py-10 md:grid-cols-[1fr_2.2fr]";

function ResearchPage() {
  // For the draft "durable-workspaces" the row links to #durable-workspaces, and the article
  // further down has that id. Each article ends with a link back to #research-latest, the id of
  // the first heading, so a draft must not use that id or research-releases. Paragraphs are keyed
  // by their own text, so an article can't hold the same paragraph twice.
  return (
    <SiteMain>
      <header className="pt-12 pb-16 md:pt-20">
        <PageTitle text="Research" />
        <Lead className="mt-5">How we build agents that work.</Lead>
      </header>
      <section aria-labelledby="research-latest" className="pb-16">
        <div className="mb-8 flex flex-wrap items-baseline justify-between gap-x-8 gap-y-2">
          <SectionTitle id="research-latest" text="Latest research" className="scroll-mt-8" />
          <p className="text-sm text-fg-tertiary">Draft articles and release previews</p>
        </div>
        {researchDrafts.map(({ id, title, category, summary }) => (
          <div key={id} className={rowClass}>
            <p className="text-sm/7 text-fg-tertiary">{category} · Draft</p>
            <div>
              <h3 className="text-2xl font-medium text-balance">
                <a href={`#${id}`} className="transition-colors over:text-accent-fg">
                  {title}
                </a>
              </h3>
              <Copy className="mt-2">{summary}</Copy>
              <a href={`#${id}`} className={`${arrowLinkClass} mt-2`}>
                Read the draft
                <DownIcon size={iconSize.md} aria-hidden />
              </a>
            </div>
          </div>
        ))}
      </section>
      <section aria-labelledby="research-releases" className="pb-16">
        <SectionTitle id="research-releases" text="From the lab" className="mb-8" />
        <div className="grid gap-5 md:grid-cols-3">
          {researchReleases.map(({ title, category, summary }) => (
            <article key={title} className="flex flex-col rounded-3xl bg-fill p-6">
              <p className="flex justify-between text-sm text-fg-tertiary">
                {category}
                <span>Preview</span>
              </p>
              <h3 className="mt-16 text-2xl font-medium text-balance">{title}</h3>
              <Copy className="mt-2 mb-6">{summary}</Copy>
              <p className="mt-auto border-t border-line pt-4 text-sm text-fg-tertiary">
                Release in preparation
              </p>
            </article>
          ))}
        </div>
      </section>
      <section aria-label="Research drafts">
        {researchDrafts.map(({ id, title, category, paragraphs }) => (
          <article key={id} id={id} className={`${rowClass} scroll-mt-8 md:py-16`}>
            <p className="text-sm/10 text-fg-tertiary">{category} · Draft</p>
            <div className="grid justify-items-start gap-5">
              <h2 className="text-3xl font-semibold text-balance">{title}</h2>
              {paragraphs.map((paragraph) => (
                <Copy key={paragraph} className="max-w-2xl">
                  {paragraph}
                </Copy>
              ))}
              <a href="#research-latest" className={arrowLinkClass}>
                All research
                <ExternalIcon size={iconSize.md} aria-hidden />
              </a>
            </div>
          </article>
        ))}
      </section>
    </SiteMain>
  );
}
