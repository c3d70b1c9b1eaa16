/*
 * Renders the section of use cases on an audience's page. AudienceUseCases looks up the title,
 * intro and cases for the audience and gives each case to a UseCaseArticle, which joins its visual
 * with the text. The first case in the list is the featured one, so reordering the list changes
 * which example is drawn large.
 */
import { Chip } from "~/pages/ui/chip.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { DocumentIcon, iconSize } from "~/pages/ui/icons.tsx";
import { Lead } from "../pieces/headings.tsx";
import { Copy, Quote, SiteSection } from "../pieces/sections.tsx";
import type { Audience } from "../site-audiences.ts";
import { UseCaseVisual } from "./use-case-visual.tsx";
import { type UseCase, useCasesByAudience } from "./use-cases.ts";

export function AudienceUseCases({ audience }: { readonly audience: Audience }) {
  const { title, intro, cases } = casesFor(audience);
  return (
    <SiteSection id="use-cases" titleId="use-cases-title" title={title}>
      <Lead className="-mt-3 max-w-2xl">{intro}</Lead>
      <div className="mt-4 grid gap-x-8 gap-y-14 md:grid-cols-2">
        {cases.map((item, index) => (
          <UseCaseArticle key={item.title} item={item} featured={index === 0} />
        ))}
      </div>
      <p className="text-sm text-fg-tertiary">Illustrative briefs and outputs</p>
    </SiteSection>
  );
}

/** Inside a component, the table's name would pass for that of a hook. */
const casesFor = (audience: Audience) => useCasesByAudience[audience];

/**
 * From the md width on, a featured article spans both columns and sets its visual beside the text,
 * while the others keep the visual on top. With five cases, the first would fill a row and the
 * other four two rows of two. Titles serve as keys among the articles and skills among the chips,
 * so titles must differ within an audience and skills within a case.
 */
function UseCaseArticle({ item, featured }: { readonly item: UseCase; readonly featured: boolean }) {
  const { title, copy, brief, skills, file } = item;
  return (
    <article
      className={cn(
        "grid content-start gap-6",
        featured && "md:col-span-2 md:grid-cols-[1.15fr_1fr] md:items-center md:gap-12",
      )}
    >
      <UseCaseVisual item={item} featured={featured} />
      <div className="grid content-start gap-4">
        <h3 className={cn("font-semibold", featured ? "text-3xl" : "text-2xl")}>{title}</h3>
        <Copy>{copy}</Copy>
        <Quote className="border-s-2 border-accent ps-4 text-base">{brief}</Quote>
        <ul aria-label="Capabilities" className="flex flex-wrap gap-2">
          {skills.map((skill) => (
            <li key={skill}>
              <Chip>{skill}</Chip>
            </li>
          ))}
        </ul>
        <p className="flex items-center gap-2 text-sm text-fg-secondary">
          <DocumentIcon size={iconSize.md} aria-hidden className="text-fg-tertiary" />
          {file}
        </p>
      </div>
    </article>
  );
}
