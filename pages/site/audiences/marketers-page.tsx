/*
 * Defines the marketers page and the record that holds its title, description and component.
 * MarketersPage sets the order of the sections, and the small components below it draw their
 * figures from constant lists at the end of the module. Those lists are read during rendering,
 * when the module has already run, which is why they may stand below the functions that use them.
 */
import type { ReactNode } from "react";
import { Button } from "~/pages/ui/button.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { DocumentIcon, iconSize, PlayIcon, RepeatIcon } from "~/pages/ui/icons.tsx";
import { siteFlags } from "../flags.ts";
import { DownloadAppButton } from "../pieces/download-app-button.tsx";
import { Lead, PageTitle, SectionTitle } from "../pieces/headings.tsx";
import { ArrowLink, MailAnchor } from "../pieces/links.tsx";
import { LookPicture } from "../pieces/look-picture.tsx";
import { Copy, InversePanel, Quote, SiteSection, SplitSection } from "../pieces/sections.tsx";
import { SiteMain } from "../pieces/site-main.tsx";
import { siteAudiences } from "../site-audiences.ts";
import type { SitePage } from "../site-page.ts";
import { AudienceHeroImage } from "./audience-hero-image.tsx";
import { AudienceUseCases } from "./audience-use-cases.tsx";

/**
 * Evaluated while the module loads. It can refer to MarketersPage before its definition because
 * function declarations are hoisted; a const arrow function in the same place would throw a
 * ReferenceError here. The description is taken from siteAudiences, so its wording is changed
 * there.
 */
export const marketersPage: SitePage = {
  title: "Build your Frontier Marketing Org | Zumo",
  description: siteAudiences.marketers.description,
  component: MarketersPage,
};

/**
 * Each titleId is used once on the page, and AudienceUseCases brings its own, use-cases-title. A
 * new section needs a fresh one, because ids have to be unique within a document. The link to
 * ZumoScript depends on siteFlags.products: when the flag is false, React renders nothing in its
 * place and the copy above it still reads as complete.
 */
function MarketersPage() {
  return (
    <SiteMain>
      <header className="flex flex-col items-center gap-6 pt-12 pb-8 text-center md:pt-20">
        <PageTitle text={["Build your", "Frontier Marketing Org"]} />
        <Lead className="text-balance">
          Agents that know your brand and your customers, and bring every campaign to life.
        </Lead>
        <DownloadAppButton />
        <AudienceHeroImage audience="marketers" />
      </header>
      <AudienceUseCases audience="marketers" />
      <SplitSection
        id="the-team"
        titleId="personal-title"
        title={["Make the launch", "Make it personal"]}
        beside={<TailoredFilms />}
      >
        <Copy>
          One product story becomes films for different audiences, accounts and channels. Zumo carries each of
          them from script and voiceover to edit and export.
        </Copy>
      </SplitSection>
      <SplitSection
        titleId="brand-title"
        title={["Your brand", "built into every brief"]}
        beside={<BrandContext />}
        besideFirst
      >
        <Copy>
          Keep guidelines, product knowledge and approved work in a Space. Agents start every brief with that
          context.
        </Copy>
      </SplitSection>
      <SiteSection titleId="parallel-title" title={["A whole production", "working in parallel"]}>
        <Copy>
          Agents write, build scenes, edit and render at the same time, with real creative software and cloud
          computers. You direct.
        </Copy>
        <div className="mt-4 grid gap-4 md:grid-cols-3">
          {agents.map(({ title, copy, look, progress }) => (
            <AgentCard key={title} title={title} copy={copy} look={look} progress={progress} />
          ))}
        </div>
      </SiteSection>
      <InversePanel>
        <SplitSection
          titleId="repeat-title"
          title={["Good work becomes", "your next starting point"]}
          beside={<BuildFigure />}
        >
          <Copy>
            The production process lives in ZumoScript, our build system for generative media. Change the
            product, the message or the market, and it rebuilds from the work you already have.
          </Copy>
          {siteFlags.products && (
            <ArrowLink to="/api" hash="zumoscript" leaves>
              Explore ZumoScript
            </ArrowLink>
          )}
        </SplitSection>
      </InversePanel>
      <SiteSection
        titleId="review-title"
        title={["Your whole team", "in the same project"]}
        className="justify-items-center text-center"
      >
        <Copy className="text-balance">
          Brand, product, sales and design review one project. They leave feedback, compare versions and
          direct the agents.
        </Copy>
        <div className="mt-4 grid w-full max-w-4xl gap-4 text-start sm:grid-cols-2">
          {reviewNotes.map(({ note, signature }) => (
            <figure key={signature} className="rounded-3xl bg-fill p-6">
              <Quote>{note}</Quote>
              <figcaption className="mt-5 text-sm text-fg-tertiary">{signature}</figcaption>
            </figure>
          ))}
        </div>
      </SiteSection>
      <section className="flex flex-col items-center gap-6 border-t border-line pt-16 text-center">
        <SectionTitle text={["Put your next launch", "in motion"]} className="md:text-5xl" />
        <div className="flex flex-wrap items-center justify-center gap-x-6 gap-y-3">
          <DownloadAppButton />
          <Button variant="link" size="body" render={<MailAnchor subject="Frontier Marketing Org" />}>
            Talk about your team
          </Button>
        </div>
      </section>
    </SiteMain>
  );
}

/**
 * The cards are centered on one line and the middle one is taller: h-80 is 20rem against 16rem for
 * h-64, so it stands out by 2rem above and below. Within a card, mt-auto on the play icon takes up
 * the spare height and keeps the running time at the bottom, however many lines the title needs.
 */
function TailoredFilms() {
  // Both the label and the grid count three films, so a fourth entry in the list would mean
  // changing both.
  return (
    <figure aria-label="Three illustrative tailored product films">
      <div className="grid grid-cols-3 items-center gap-3 max-sm:gap-1.5">
        {films.map(({ company, title, cut, look }) => (
          <div key={company} className={cn("flex flex-col rounded-2xl p-4 max-sm:p-2", look)}>
            <p className="text-xs">{company}</p>
            <p className="mt-4 text-xl font-semibold text-balance max-lg:text-base max-sm:text-xs">{title}</p>
            <PlayIcon size={iconSize.lg} aria-hidden className="mt-auto mb-2 fill-current" />
            <p className="text-xs">{cut}</p>
          </div>
        ))}
      </div>
      <figcaption className="mt-5 text-sm text-fg-tertiary">
        Different stories. The same product and brand.
      </figcaption>
    </figure>
  );
}

/**
 * The icon is the same for each entry and adds nothing to the name and detail, so it is hidden
 * from assistive technology. The quote at the end is fixed text and does not come from the list.
 */
function BrandContext() {
  return (
    <div className="rounded-3xl bg-fill p-5 shadow-ui-edge md:p-7">
      <p className="mb-4 text-xl font-medium">Everything that makes it yours</p>
      <ul className="grid gap-2">
        {brandContext.map(({ name, detail }) => (
          <li key={name} className="flex items-center gap-4 rounded-2xl bg-card p-4 shadow-ui-edge">
            <DocumentIcon size={iconSize.lg} aria-hidden className="text-accent-fg" />
            <span>
              <span className="block text-base font-medium">{name}</span>
              <span className="text-sm text-fg-secondary">{detail}</span>
            </span>
          </li>
        ))}
      </ul>
      <Quote className="mt-6">Show the bag in use, never alone on white.</Quote>
    </div>
  );
}

interface AgentCardProps {
  readonly title: string;
  readonly copy: string;
  /**
   * The index handed to LookPicture. The three agents use 2, 1 and 3, so no two cards ask for the
   * same one.
   */
  readonly look: number;
  /**
   * A width class and not a number: "w-3/4" fills three quarters of the bar. Write it out in full
   * in the list, because Tailwind finds class names by scanning the source, and a name put
   * together at run time would get no CSS.
   */
  readonly progress: string;
}

/**
 * The bar is two nested boxes. The outer one is the track, and the inner one takes its width as a
 * share of it. The value is fixed, so the bar does not move.
 */
function AgentCard({ title, copy, look, progress }: AgentCardProps) {
  return (
    <div className="rounded-3xl bg-fill p-6">
      <LookPicture index={look} size={64} />
      <h3 className="mt-6 text-xl font-medium">{title}</h3>
      <p className="mt-1 text-base text-fg-secondary">{copy}</p>
      <div className="mt-6 h-1 rounded-full bg-fill-strong">
        <div className={cn("h-full rounded-full bg-accent", progress)} />
      </div>
    </div>
  );
}

/**
 * The comparison with "Reused" is made here, so BuildState needs only a yes or no for its look and
 * prints the state as it is. Because buildSteps is declared as const, a misspelled state in the
 * comparison would not compile.
 */
function BuildFigure() {
  return (
    <figure className="rounded-3xl bg-fill p-5 shadow-ui-edge md:p-7">
      <figcaption className="mb-4 font-mono text-sm">spring-launch.zm</figcaption>
      <ul className="border-t border-line">
        {buildSteps.map(({ name, state }) => (
          <li
            key={name}
            className="flex items-center justify-between gap-4 border-b border-line py-4 text-base"
          >
            {name}
            <BuildState reused={state === "Reused"}>{state}</BuildState>
          </li>
        ))}
      </ul>
      <p className="mt-4 text-sm text-fg-tertiary">Updated scripts, reused product shots</p>
    </figure>
  );
}

/**
 * Reused work is muted and gets a repeat icon; any other state takes the accent color and no icon,
 * so "Updated" and "Rebuilding" look alike. The word is shown in both cases, which is why the
 * meaning does not hang on color and the icon can be hidden from assistive technology.
 */
function BuildState({ reused, children }: { readonly reused: boolean; readonly children: ReactNode }) {
  return (
    <span className={cn("flex items-center gap-2 text-sm", reused ? "text-fg-secondary" : "text-accent-fg")}>
      {reused && <RepeatIcon size={iconSize.sm} aria-hidden />}
      {children}
    </span>
  );
}

/**
 * A look joins the height of a card with its background and a text color made for that background,
 * so change the two colors together. The company is the React key and has to differ from film to
 * film.
 */
const films = [
  {
    company: "Northstar",
    title: "A new way to launch",
    cut: "Product overview · 0:30",
    look: "h-64 bg-inverse text-fg-inverse",
  },
  {
    company: "Form & Field",
    title: "Your next collection in motion",
    cut: "Buyer preview · 0:45",
    look: "h-80 bg-tone-0 text-on-tone",
  },
  {
    company: "Monogram",
    title: "Made for your next big idea",
    cut: "Partner story · 0:30",
    look: "h-64 bg-tone-2 text-on-tone",
  },
] as const;

/**
 * The names are the React keys in BrandContext, so each may occur only once.
 */
const brandContext = [
  { name: "Brand guidelines", detail: "Voice, type, color, and art direction" },
  { name: "Product library", detail: "Approved shots, screens, and source files" },
  { name: "What we’ve learned", detail: "Creative direction from your last review" },
] as const;

/**
 * Titles name the work under way and not a role. The bars fall from three quarters through a half
 * to one quarter, in the order of the cards, so the agents appear to be at different points of the
 * same production.
 */
const agents = [
  {
    title: "Writing the account stories",
    copy: "Turning one message into three",
    look: 2,
    progress: "w-3/4",
  },
  { title: "Making the campaign", copy: "Building the scenes for the film", look: 1, progress: "w-1/2" },
  {
    title: "Preparing the final files",
    copy: "Exporting a version for every channel",
    look: 3,
    progress: "w-1/4",
  },
] as const;

/**
 * Runs from what is kept to what is made again: two steps reused, one updated, one rebuilding. The
 * line under the figure, "Updated scripts, reused product shots", is fixed text that sums up this
 * list, so the two have to be changed together.
 */
const buildSteps = [
  { name: "Brand assets", state: "Reused" },
  { name: "Product shots", state: "Reused" },
  { name: "Account scripts", state: "Updated" },
  { name: "Voiceover and edit", state: "Rebuilding" },
] as const;

/**
 * The signature is the React key, so two notes may not carry the same one. From the sm width on,
 * the notes stand in two columns, and a third would begin a new row.
 */
const reviewNotes = [
  { note: "The second version sounds like us. Use its opening for all three.", signature: "Ines · Brand" },
  {
    note: "Show the new clasp before the price. It’s what people ask about.",
    signature: "Tomas · Product marketing",
  },
] as const;
