/*
 * Builds the page that presents Zumo as a whole. The exported record carries the title and
 * description along with the component, which renders fixed sections: a header with a poster, the
 * agents, the software, a sample project and a closing call to download. The agents and the
 * software come from two lists at the end of the module, and the rest of the text stands in the
 * markup. A site flag decides whether links to three audience pages follow at the bottom.
 */
import { assetUrl } from "~/pages/base/assets.ts";
import { iconSize, ProjectIcon } from "~/pages/ui/icons.tsx";
import { siteFlags } from "../flags.ts";
import { DownloadAppButton } from "../pieces/download-app-button.tsx";
import { FileList } from "../pieces/file-list.tsx";
import { Lead, PageTitle } from "../pieces/headings.tsx";
import { ArrowLink } from "../pieces/links.tsx";
import { LookPicture } from "../pieces/look-picture.tsx";
import { Copy, InversePanel, Points, Quote, SiteSection, SplitSection } from "../pieces/sections.tsx";
import { SiteMain } from "../pieces/site-main.tsx";
import type { SitePage } from "../site-page.ts";

/**
 * The page table repeats this title and description under "/zumo". Change them in both places, or
 * the two records will describe the same page differently.
 */
export const productPage: SitePage = {
  title: "Zumo | Your creative computer",
  description:
    "Zumo brings agents, creative software, persistent project files, and real computers together. Talk through an idea and take it into production.",
  component: ProductPage,
};

function ProductPage() {
  // The poster's width and height give the browser its 2:1 shape before the file arrives, so the
  // text below doesn't jump. The classes then cap its height: at 320 pixels high it is 640 wide,
  // given enough room. With siteFlags.madeForYou off, the whole nav is left out, along with its
  // border and label, so no empty landmark remains. Its links are written out by hand and name
  // creators, marketers and studios, so a new audience doesn't appear here by itself.
  return (
    <SiteMain>
      <header className="flex flex-col items-center gap-6 pt-12 pb-8 text-center md:pt-20">
        <PageTitle text="Your creative computer" />
        <Lead className="text-balance">
          Talk through an idea, or give it a project. Zumo brings agents, creative tools and real computers
          together to make it.
        </Lead>
        <DownloadAppButton />
        <img
          src={assetUrl("creative-department-poster-v4.webp")}
          alt="Six Zumo agents, each with a different look"
          width={1200}
          height={600}
          className="mt-6 max-h-80 w-auto rounded-3xl object-contain"
        />
      </header>
      <SplitSection
        titleId="agent-title"
        title={["An agent of your own", "A team when you need it"]}
        beside={
          <ul className="grid gap-3">
            {agents.map(({ name, task }, index) => (
              <li key={name} className="flex items-center gap-5 rounded-2xl bg-fill p-4">
                <LookPicture index={index} size={64} />
                <div>
                  <h3 className="text-xl font-medium">{name}</h3>
                  <p className="text-base text-fg-secondary">{task}</p>
                </div>
              </li>
            ))}
          </ul>
        }
      >
        <Copy>
          Your bot learns how you like to work. Give it an ambitious project, and it delegates the production
          to other agents. You review the result, and shape it.
        </Copy>
      </SplitSection>
      <InversePanel>
        <SiteSection titleId="computer-title" title={["Real software", "Real work"]}>
          <Copy>
            Zumo’s agents use computers. They write programs, build scenes in Blender, process footage, and
            combine image, video and audio models in one project.
          </Copy>
          <Points items={software} className="mt-4" />
        </SiteSection>
      </InversePanel>
      <SplitSection
        titleId="space-title"
        title={["One project", "Everyone in the picture"]}
        besideFirst
        beside={
          <div className="rounded-3xl bg-fill p-5 shadow-ui-edge md:p-7">
            <p className="mb-4 flex items-center gap-3 text-xl font-medium">
              <ProjectIcon size={iconSize.lg} aria-hidden className="text-accent-fg" />
              The next collection
            </p>
            <FileList
              files={["creative-brief.md", "product-photos/", "campaign.blend", "launch-film-v2.mp4"]}
            />
            <Quote className="mt-6">
              Keep the direction and soften the light. Then show me the next cut.
            </Quote>
          </div>
        }
      >
        <Copy>
          A Space holds the brief, the files, the conversations and the work that is under way. Your team and
          its agents join the project, review the results, revise them, and keep the working files.
        </Copy>
      </SplitSection>
      <SiteSection
        titleId="anywhere-title"
        title={["Close your laptop", "Stay in flow"]}
        className="justify-items-center gap-6 text-center"
      >
        <Copy className="text-balance">
          Start a project on your Mac, review a result on your iPhone, and pick up the conversation with its
          files and context still there.
        </Copy>
        <DownloadAppButton />
      </SiteSection>
      {siteFlags.madeForYou && (
        <nav
          aria-label="Find your creative work"
          className="flex flex-wrap justify-center gap-x-8 border-t border-line pt-6"
        >
          <ArrowLink to="/for/creators">For creators</ArrowLink>
          <ArrowLink to="/for/marketers">For marketers</ArrowLink>
          <ArrowLink to="/for/studios">For studios</ArrowLink>
        </nav>
      )}
    </SiteMain>
  );
}

/**
 * The order matters beyond reading: each entry's position is passed to LookPicture as its index.
 * "Your bot" gets 0, "Creative production" 1 and "Final delivery" 2, so moving an entry also
 * changes which index it is drawn with. The name is the React key and has to be unique.
 */
const agents = [
  { name: "Your bot", task: "Keeping the project moving" },
  { name: "Creative production", task: "Making the images, scenes, and film" },
  { name: "Final delivery", task: "Preparing the cuts and working files" },
] as const;

/**
 * Shown as points under "Real software". The sentence above them in the page also mentions Blender
 * and the image, video and audio models, so a tool that is dropped here should be checked there
 * too.
 */
const software = [
  { title: "Blender", copy: "Scenes, lighting, cameras and renders that stay editable." },
  {
    title: "FFmpeg and Python",
    copy: "Media processing, custom scripts, and all the steps from assets to finished work.",
  },
  {
    title: "Generative models",
    copy: "Image, video and audio generation, right beside the rest of the production.",
  },
] as const;
