/*
 * Builds the public page about Zumo MCP, which the text presents as still in development. The
 * exported record pairs the page's title and description with its component. The component lays
 * out fixed sections from top to bottom and fills three of them from the lists at the end of the
 * module: points, steps and a checklist. It keeps no state. Its one condition is a site flag,
 * which decides whether the closing section also links to the API page.
 */
import { CheckIcon, ConnectionsIcon, DownIcon, iconSize, NextIcon, ProjectIcon } from "~/pages/ui/icons.tsx";
import { siteFlags } from "../flags.ts";
import { FileList } from "../pieces/file-list.tsx";
import { Lead, PageTitle } from "../pieces/headings.tsx";
import { ArrowLink, arrowLinkClass, MailArrowLink, MailButton } from "../pieces/links.tsx";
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
import { SiteMain } from "../pieces/site-main.tsx";
import type { SitePage } from "../site-page.ts";

/**
 * The same title and description stand under "/mcp" in the site's page table, so a change of
 * wording belongs in both. McpPage can be named before its declaration because function
 * declarations are hoisted.
 */
export const mcpPage: SitePage = {
  title: "Zumo MCP | A creative computer for your agent",
  description:
    "Bring Zumo’s creative tools, project files, and cloud execution to the agents you already work with. Zumo MCP is in development.",
  component: McpPage,
};

/**
 * Shared by the mail button at the top and the mail link at the bottom, so that messages from
 * either carry the same subject.
 */
const mailSubject = "Zumo MCP";

function McpPage() {
  // The link "See how it fits" jumps to #creative-work, the id given to the first split section,
  // so the two must be renamed together. With siteFlags.products off, the last section keeps its
  // mail link and simply leaves out the one to the API. The lists tools, handoff and commitments
  // are constants declared further down. That works because they are read when the page renders,
  // after the whole module has run.
  return (
    <SiteMain>
      <header className="flex flex-col items-start gap-6 pt-12 pb-8 md:pt-20">
        <PageTitle text={["Your agent", "A creative computer"]} />
        <Lead>
          Bring Zumo’s creative tools, project files and cloud execution to the agent you already work with.
        </Lead>
        <div className="flex flex-wrap items-center gap-x-6 gap-y-3">
          <MailButton subject={mailSubject}>Talk about MCP access</MailButton>
          <a href="#creative-work" className={arrowLinkClass}>
            See how it fits
            <DownIcon size={iconSize.md} aria-hidden />
          </a>
        </div>
        <p className="text-sm text-fg-tertiary">Zumo MCP is in development.</p>
      </header>
      <SplitSection
        id="creative-work"
        titleId="creative-work-title"
        title={["Stay with your agent", "Give it more to work with"]}
        beside={<InteractionFigure />}
      >
        <Copy>
          Your agent is already helping with a launch. Now the launch needs a film, imagery and a soundtrack.
          We’re building Zumo MCP to bring that production into the same conversation.
        </Copy>
      </SplitSection>
      <InversePanel>
        <SiteSection titleId="tools-title" title={["A whole production", "behind the connection"]}>
          <Copy>
            The connection is where it starts. Zumo brings together the models, software, files and computers
            that creative work needs.
          </Copy>
          <Points items={tools} className="mt-4" />
        </SiteSection>
      </InversePanel>
      <SplitSection
        titleId="handoff-title"
        title={["Give it the work", "Get back the files"]}
        beside={<Steps items={handoff} />}
      >
        <Copy>
          We want the whole handoff to work. Submit a creative job, follow it and collect the result. Then
          return for revisions, with files and context together.
        </Copy>
      </SplitSection>
      <SplitSection
        titleId="access-title"
        title={["Your projects", "Your permission"]}
        beside={
          <ul className="border-t border-line text-base">
            {commitments.map((commitment) => (
              <li key={commitment} className="flex items-center gap-3 border-b border-line py-4">
                <CheckIcon size={iconSize.lg} aria-hidden className="text-accent-fg" />
                {commitment}
              </li>
            ))}
          </ul>
        }
      >
        <Copy>
          We design agent access in from the start: its scope is clear, its work is visible, and you stay in
          control.
        </Copy>
      </SplitSection>
      <div className="mt-6 rounded-3xl bg-fill px-6 md:px-14">
        <SiteSection titleId="mcp-next-title" title="What would you give your agent?" className="gap-5">
          <Copy>
            We’re developing the MCP connection alongside the Zumo API. Tell us which agent you use, and what
            creative work it should take on.
          </Copy>
          <div className="flex flex-wrap gap-x-8">
            <MailArrowLink subject={mailSubject}>Talk about MCP access</MailArrowLink>
            {siteFlags.products && <ArrowLink to="/api">Explore the API</ArrowLink>}
          </div>
        </SiteSection>
      </div>
    </SiteMain>
  );
}

/**
 * A still picture of one exchange, with nothing to click: a request, the path from the agent to
 * Zumo MCP, the project it reaches and the files in it. The icons are hidden from screen readers,
 * since the words next to them already say the same. The files shown fit the request, which asks
 * for the product photos of the launch project, so keep the two in line when either changes.
 */
function InteractionFigure() {
  return (
    <Figure caption="Illustrative MCP interaction">
      <Quote>
        Use the product photos in the launch project. Make a short film for the homepage, and a vertical cut
        for social.
      </Quote>
      <p className="mt-6 flex flex-wrap items-center gap-3 border-t border-line py-4 text-sm font-medium">
        <ConnectionsIcon size={iconSize.md} aria-hidden className="text-accent-fg" />
        Your agent
        <NextIcon size={iconSize.md} aria-hidden className="text-fg-tertiary" />
        Zumo MCP
      </p>
      <p className="flex items-center gap-3 border-t border-line py-4 text-sm font-medium">
        <ProjectIcon size={iconSize.md} aria-hidden className="text-fg-tertiary" />
        Launch project
      </p>
      <FileList files={["product-photos/", "brand-guide.pdf", "launch-brief.md"]} />
    </Figure>
  );
}

/**
 * Shown as points in the inverse panel. Each entry is a short title with one sentence of copy.
 */
const tools = [
  {
    title: "Make the material",
    copy: "Generate images, video and audio, guided by the project’s brief and references.",
  },
  {
    title: "Do the production",
    copy: "Use real software, such as Blender, FFmpeg and Python, for scenes, edits, renders and final exports.",
  },
  {
    title: "Keep the project",
    copy: "Source assets, working files and finished outputs stay in a persistent project.",
  },
] as const;

/**
 * Passed to Steps in this order, which follows the job from the brief through production to the
 * result. An entry put in the wrong place would break that story.
 */
const handoff = [
  {
    title: "Bring the brief",
    copy: "Source files, creative direction and delivery formats describe the work.",
  },
  {
    title: "Follow the production",
    copy: "Your agent needs a clear state of the job, its progress, and a way to handle questions or approvals.",
  },
  {
    title: "Continue with the result",
    copy: "Finished media and editable files become inputs to your agent’s next step.",
  },
] as const;

/**
 * Each sentence is both the text of a list item and its React key, so no two may be the same.
 */
const commitments = [
  "Choose the projects an agent can access",
  "Review consequential actions and spending",
  "Inspect the work and stop it when needed",
  "Revoke a connection when you’re done",
] as const;
