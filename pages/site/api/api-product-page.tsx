/*
 * Builds two site pages from one shared body: one presents the API directly, the other tells the
 * same story to developers as an audience. A single boolean, fixed where each page object is made,
 * swaps the top of the page and leaves the rest alike. The longer lists and the sample script come
 * from the data module beside it, and small components here turn them into figures and rows. No
 * state is kept, so what is drawn follows from that boolean and the constants.
 */
import type { ReactNode } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { FolderIcon, iconSize, TerminalIcon } from "~/pages/ui/icons.tsx";
import { AudienceHeroImage } from "../audiences/audience-hero-image.tsx";
import { AudienceUseCases } from "../audiences/audience-use-cases.tsx";
import { Lead, PageTitle } from "../pieces/headings.tsx";
import { MailButton } from "../pieces/links.tsx";
import {
  Copy,
  Figure,
  InversePanel,
  Points,
  Quote,
  SiteSection,
  SplitSection,
  Steps,
} from "../pieces/sections.tsx";
import { siteAssetUrl } from "../pieces/site-asset-url.ts";
import { SiteMain } from "../pieces/site-main.tsx";
import { siteAudiences } from "../site-audiences.ts";
import type { SitePage } from "../site-page.ts";
import {
  apiProductDescription,
  applications,
  jobStages,
  productionSteps,
  sampleWorkflow,
  scriptPoints,
} from "./api-product.ts";

/**
 * The body isn't rendered when this object is made, but when its component is.
 */
export const apiProductPage: SitePage = {
  title: "Zumo API | The creative agent behind your product",
  description: apiProductDescription,
  // Leaves audience out, so its default of false gives the header aligned to the start and the
  // worked example of a launch film.
  component: () => <ApiProductPage />,
};

/** The same offering, told to people who develop products of their own. */
export const developersPage: SitePage = {
  title: "Zumo for Developers | Creative Agent API",
  description: siteAudiences.developers.description,
  // A bare attribute is true in JSX, so this page gets the centered header, the developers' hero
  // picture and their use cases.
  component: () => <ApiProductPage audience />,
};

/**
 * The flag reaches no further than the header and the section right after it. From the first
 * InversePanel down both pages are the same, so an edit there changes two pages. The id
 * "creative-jobs" exists just when audience is false, because CreativeJob carries it; "zumoscript"
 * and "creative-applications" are present in both, so links to them work on either page.
 */
function ApiProductPage({ audience = false }: { readonly audience?: boolean }) {
  // The applications are keyed by title, so two with the same title would clash. Their pictures
  // state 640 by 480, which is 4:3 like their aspect class, so the space kept before loading has
  // the shape of the finished box. Lazy loading puts off the fetch until the reader scrolls near
  // them.
  return (
    <SiteMain>
      <header
        className={cn(
          "flex flex-col items-start gap-6 pt-12 pb-8 md:pt-20",
          audience && "items-center text-center",
        )}
      >
        <PageTitle text={["Put a creative agent", "behind your product"]} />
        <Lead className={audience ? "text-balance" : "max-w-2xl"}>
          {audience
            ? "Give your product a creative production team that turns a brief into finished images, films and 3D scenes."
            : "Zumo is an agentic creative endpoint. Give it a brief and source files. Its cloud agents plan, generate, edit and render, then return finished work to your app."}
        </Lead>
        <TalkAboutAccess />
        <p className="text-sm text-fg-tertiary">Zumo API is in development.</p>
        {audience && <AudienceHeroImage audience="developers" />}
      </header>
      {audience ? <AudienceUseCases audience="developers" /> : <CreativeJob />}
      <InversePanel>
        <SplitSection title={["An agent runs", "the production"]} beside={<Steps items={productionSteps} />}>
          <Copy>
            Zumo’s agent works on a real computer. It combines image, video and audio models with Blender,
            FFmpeg, Python and the files of your project.
          </Copy>
        </SplitSection>
      </InversePanel>
      <SplitSection
        id="zumoscript"
        title={["Make the process", "repeatable"]}
        beside={<SampleWorkflow />}
        below={<Points items={scriptPoints} className="mt-14" />}
      >
        <Copy>
          ZumoScript is our build system for generative media. Zumo’s agents write and run an editable
          workflow that connects prompts, model calls, dependencies and exports.
        </Copy>
        <Copy>
          An image becomes the starting frame of a video, and the shot feeds the edit. Each step can be
          inspected, changed and built again.
        </Copy>
      </SplitSection>
      <SplitSection title={["Revise the work", "Keep the project"]} beside={<ProjectFigure />} besideFirst>
        <Quote>Make the light softer and the camera slower, and add one more vertical cut.</Quote>
        <Copy>
          The next instruction picks up from the same project. Source photos, generated shots, the ZumoScript
          workflow and the finished films stay together in persistent storage.
        </Copy>
        <Copy>
          Your app collects the exports, keeps the editable sources, and asks for another revision. The
          project outlives the computers that worked on it.
        </Copy>
      </SplitSection>
      <SplitSection title={["From one product", "to the whole catalog"]} beside={<Steps items={jobStages} />}>
        <Copy>
          Production runs headlessly from your product, your pipeline or another agent, with one creative
          direction across a catalog. Zumo manages agents, compute, storage and the state of every job.
        </Copy>
      </SplitSection>
      <SiteSection id="creative-applications" title={["Images, video, and 3D", "all programmable"]}>
        <Copy>
          The launch film is one example. The same creative computer powers product photography, video editing
          and 3D production inside your software.
        </Copy>
        <div className="mt-4 grid gap-x-6 gap-y-10 md:grid-cols-3">
          {applications.map(({ title, picture, alt, send, receive }) => (
            <article key={title}>
              <img
                src={siteAssetUrl(picture)}
                alt={alt}
                width={640}
                height={480}
                loading="lazy"
                className="aspect-4/3 w-full rounded-3xl object-cover"
              />
              <h3 className="mt-5 mb-3 text-xl font-medium">{title}</h3>
              <SendAndReceive send={send} receive={receive} />
            </article>
          ))}
        </div>
      </SiteSection>
      <SiteSection
        title="What will your product create?"
        className="mt-6 justify-items-start gap-6 border-t-2 border-accent"
      >
        <Lead>Bring a creative brief. Let’s build the production behind it.</Lead>
        <TalkAboutAccess />
      </SiteSection>
      <aside className="grid gap-1 border-t border-line pt-6 text-sm text-fg-tertiary">
        <p>Public API access, concurrency limits, and pricing are in development.</p>
        <p>The Zumo app also has a product API for working with existing projects and conversations.</p>
      </aside>
    </SiteMain>
  );
}

/**
 * Stands in the header and again in the closing section, so that both places keep the same words
 * and subject.
 */
function TalkAboutAccess() {
  // The subject is the same on both pages, so it doesn't tell which of them somebody wrote from.
  return <MailButton subject="Zumo API">Talk about API access</MailButton>;
}

/**
 * Takes the place that the audience's use cases have on the other page. The quoted brief asks for
 * a square and a vertical cut, and the rows below it and the file names in ProjectFigure repeat
 * those two, so a change to the example has to be made in each of them.
 */
function CreativeJob() {
  // The aspect class overrules the 4:3 of the width and height attributes. Shown 640 pixels wide,
  // the box is 360 high, and object-cover trims a 640 by 480 picture by 120 rows instead of
  // squeezing it.
  return (
    <SplitSection
      id="creative-jobs"
      title={["Send the brief", "Get the finished work"]}
      beside={
        <Figure caption="Example creative job, illustrated with a campaign still.">
          <Quote>
            Make a 15-second launch film of this bag. Warm studio light, and keep the texture of the leather.
            I need a square and a vertical cut.
          </Quote>
          <img
            src={siteAssetUrl("generated-bag-campaign.webp")}
            alt="Illustrative campaign still of a cream leather bag on a round pedestal"
            width={640}
            height={480}
            loading="lazy"
            className="my-5 aspect-video w-full rounded-2xl object-cover"
          />
          <SendAndReceive
            send="Product photos, brand guide, creative brief"
            receive="Square and vertical films, source assets, working files"
          />
        </Figure>
      }
    >
      <Lead className="text-fg">A product photo goes in. A launch film comes back.</Lead>
      <Copy>
        You send the assets, the creative direction and the formats you need. Zumo plans the production, and
        returns finished cuts together with editable files.
      </Copy>
    </SplitSection>
  );
}

/**
 * Fixes the two terms and their order, so that the campaign example and the application cards read
 * alike. Callers give plain text, although the list beneath also takes elements.
 */
function SendAndReceive({ send, receive }: { readonly send: string; readonly receive: string }) {
  // The terms double as the rows' keys, and being constant they can't collide.
  return (
    <DescriptionList
      items={[
        ["Send", send],
        ["Receive", receive],
      ]}
    />
  );
}

/**
 * Draws pairs of a term and its description, in the order given. The term is the row's key, so it
 * has to be unique within one list. A description may be any node, which lets ProjectFigure put
 * several lines beside one folder.
 */
function DescriptionList({ items }: { readonly items: readonly (readonly [string, ReactNode])[] }) {
  // A div may group a term with its description inside a dl, and it is what carries the grid and
  // the line above each row. The first column is 5rem whatever the term, so descriptions line up
  // from row to row, though each row is a grid of its own.
  return (
    <dl className="text-sm">
      {items.map(([term, description]) => (
        <div key={term} className="grid grid-cols-[5rem_1fr] gap-3 border-t border-line py-2.5">
          <dt className="text-fg-tertiary">{term}</dt>
          <dd>{description}</dd>
        </div>
      ))}
    </dl>
  );
}

/**
 * Shows the sample script as plain text. Its file name is written out here and again among the
 * working files in ProjectFigure, so the two have to be renamed together.
 */
function SampleWorkflow() {
  // The pre-wrap class keeps the script's own line breaks and indentation but lets long lines
  // fold. With wrap-anywhere even a long unbroken word folds, so a narrow column doesn't scroll
  // sideways.
  return (
    <Figure caption="An image-to-video step from the launch-film workflow.">
      <p className="mb-4 flex items-center gap-2 text-sm font-medium">
        <TerminalIcon size={iconSize.md} aria-hidden className="text-fg-tertiary" />
        campaign.zm
      </p>
      <pre className="font-mono text-xs/6 wrap-anywhere whitespace-pre-wrap">{sampleWorkflow}</pre>
    </Figure>
  );
}

/**
 * Pictures one project as three folders, using the same list as the send and receive rows. The
 * folder is the term, and a stack of names is its description.
 */
function ProjectFigure() {
  // The names under "outputs/" match the two cuts asked for in CreativeJob, and "campaign.zm" is
  // the script that SampleWorkflow shows.
  return (
    <Figure caption="The brief, the workflow, and the result stay in one project.">
      <p className="mb-4 flex items-center gap-2 text-sm font-medium">
        <FolderIcon size={iconSize.md} aria-hidden className="text-fg-tertiary" />
        product-launch/
      </p>
      <DescriptionList
        items={[
          ["inputs/", <Lines key="inputs" lines={["product-photos/", "brand-guide.pdf"]} />],
          ["working/", <Lines key="working" lines={["campaign.zm", "generated-shots/"]} />],
          ["outputs/", <Lines key="outputs" lines={["launch-square.mp4", "launch-vertical.mp4"]} />],
        ]}
      />
    </Figure>
  );
}

/**
 * Stacks short texts without a wrapper of its own, so the spans become direct children of the dd.
 * An empty list draws nothing.
 */
function Lines({ lines }: { readonly lines: readonly string[] }) {
  // Each text is its own key, so a name may appear once per list. A span is inline by default; the
  // block class is what puts each on its own line.
  return lines.map((line) => (
    <span key={line} className="block">
      {line}
    </span>
  ));
}
