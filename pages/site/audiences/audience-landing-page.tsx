/*
 * Makes the landing pages of four audiences from one layout. Each page object fixes its audience
 * in a closure, and the layout uses that name to look up the headline, the story sections, the
 * pictures and the links to the other audiences. A change to the layout therefore reaches all
 * four, while a change to one story stays in the data.
 */
import { cn } from "~/pages/ui/class-names.ts";
import { siteAudienceList } from "../frame/navigation.ts";
import { DownloadAppButton } from "../pieces/download-app-button.tsx";
import { Lead, PageTitle, SectionTitle } from "../pieces/headings.tsx";
import { ArrowLink } from "../pieces/links.tsx";
import { Copy, InversePanel, SplitSection } from "../pieces/sections.tsx";
import { SiteMain } from "../pieces/site-main.tsx";
import { siteAudiences } from "../site-audiences.ts";
import type { SitePage } from "../site-page.ts";
import { AudienceHeroImage } from "./audience-hero-image.tsx";
import {
  audienceHeroImages,
  audienceStories,
  audienceStorySections,
  type StoryAudience,
} from "./audience-stories.ts";
import { AudienceStoryFigure } from "./audience-story-figure.tsx";
import { AudienceUseCases } from "./audience-use-cases.tsx";

/**
 * These calls may stand above pageFor because function declarations are hoisted.
 */
export const agenciesPage = pageFor("agencies", "Zumo for Agencies | Win the pitch, make the work");
export const brandsPage = pageFor("brands", "Zumo for Brands | Build your content factory");
export const creatorsPage = pageFor("creators", "Zumo for Creators | Meet your new production team");
export const studiosPage = pageFor("studios", "Zumo for Studios | Build your world");

/**
 * The title comes from the caller, but the description is shared with the audience data. The
 * StoryAudience type keeps out an audience that has no story to show.
 */
function pageFor(audience: StoryAudience, title: string): SitePage {
  return {
    title,
    description: siteAudiences[audience].description,
    // The component takes no audience from outside, so the closure is what ties the page to its
    // own.
    component: () => <AudienceLandingPage audience={audience} />,
  };
}

/**
 * Each lookup is by the same name, so the stories, sections and hero images all need an entry for
 * it.
 */
function AudienceLandingPage({ audience }: { readonly audience: StoryAudience }) {
  const { headline, intro, closing } = audienceStories[audience];
  // Leaves the page itself out by comparing addresses, so the list's entry and the audience's own
  // have to agree on the address.
  const others = siteAudienceList.filter(({ to }) => to !== siteAudiences[audience].to);
  // Sections alternate: indexes 0 and 2 leave besideFirst false, 1 and 3 set it. Inserting a
  // section flips those after it. The section's id also makes its key and its title's id, so it
  // must be unique on the page. The link to "/" follows the other audiences and remains even if
  // there are none, in which case the three-column class is dropped.
  return (
    <SiteMain>
      <header className="flex flex-col items-center gap-6 pt-12 pb-8 text-center md:pt-20">
        <PageTitle text={headline} />
        <Lead className="text-balance">{intro}</Lead>
        <DownloadAppButton />
        <AudienceHeroImage audience={audience} />
      </header>
      <AudienceUseCases audience={audience} />
      {audienceStorySections[audience].map(({ id, title, copy, visual }, index) => (
        <SplitSection
          key={id}
          id={id}
          titleId={`${id}-title`}
          title={title}
          besideFirst={index % 2 === 1}
          beside={<AudienceStoryFigure visual={visual} image={audienceHeroImages[audience]} />}
          className="border-b border-line"
        >
          <Copy>{copy}</Copy>
        </SplitSection>
      ))}
      <InversePanel className="mt-16">
        <section className="flex flex-col items-center gap-8 py-16 text-center md:py-24">
          <SectionTitle text={closing} className="md:text-5xl" />
          <DownloadAppButton />
        </section>
      </InversePanel>
      <nav
        aria-label="More ways to create"
        className={cn("mt-10 grid gap-x-8 sm:grid-cols-2", others.length > 0 && "lg:grid-cols-3")}
      >
        {others.map(({ name, to }) => (
          <ArrowLink key={to} to={to}>
            Zumo for {name.toLowerCase()}
          </ArrowLink>
        ))}
        <ArrowLink to="/" leaves>
          Explore Zumo
        </ArrowLink>
      </nav>
    </SiteMain>
  );
}
