/*
 * Draws fixed samples of headings, loading shapes, empty places, errors and progress. Nothing here
 * holds state: each sample is set by its props, and buttons that need a callback get `doNothing`,
 * so a sample keeps its look however often it is clicked. The larger groups are components of
 * their own, which share the frame classes and the sample data below.
 */
import { Button } from "~/pages/ui/button.tsx";
import { EmptyState } from "~/pages/ui/empty-state.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { DownloadIcon, FolderIcon, InfoIcon, RefreshIcon } from "~/pages/ui/icons.tsx";
import { MediaFailedGlyph } from "~/pages/ui/media-failed-glyph.tsx";
import { PanelBar, PanelHeader } from "~/pages/ui/media/panel-bar.tsx";
import { PageHeading } from "~/pages/ui/page-pieces.tsx";
import { ProgressBar, StepDots } from "~/pages/ui/progress.tsx";
import { QueryState } from "~/pages/ui/query-state.tsx";
import { UsageMeter } from "~/pages/ui/settings-rows.tsx";
import { Skeleton, SkeletonCardList, SkeletonInline, SkeletonShape } from "~/pages/ui/skeleton.tsx";
import { ThinkingDots } from "~/pages/ui/thinking-dots.tsx";
import { VersionPicker } from "~/pages/ui/versions.tsx";
import { doNothing } from "./demo-media.ts";
import { GallerySection } from "./frame.tsx";

/**
 * The frame around samples that would run edge to edge in a real panel. `overflow-hidden` cuts
 * their square corners to the rounded ones. Some places add classes after it in a template string,
 * which works as long as those don't set the same properties.
 */
const edged = "w-full overflow-hidden rounded-xl shadow-ui-edge";

/**
 * Has the shape of a query that has settled and failed: not pending, not fetching, with an error.
 * `refetch` changes nothing, so the failure stays on show. Its error is also handed to the
 * page-sized `ErrorNotice`.
 */
const failingQuery = {
  isPending: false,
  isError: true,
  isFetching: false,
  error: new Error("Unreachable"),
  refetch: doNothing,
};

/**
 * `Headings` passes "3" as the current version, so that value has to stay in this list. Values are
 * strings, and the comparison would miss a number.
 */
const versions = [
  { value: "1", label: "First pass" },
  { value: "2", label: "Warmer light" },
  { value: "3", label: "Final grade" },
];

/** The headings of pages and panels, and every way in which a place loads, is empty, fails or works. */
export function GalleryStates() {
  // The second meter shows the upper end, 100. "Install progress" leaves `value` out, to show the
  // bar when the share done isn't known, beside one at 40. `as const` on the glyph kinds keeps
  // them as the two exact strings; without it `kind` would be typed as any string.
  return (
    <>
      <Headings />
      <Skeletons />
      <EmptyStates />
      <Errors />
      <GallerySection name="Meter" className="w-56 flex-col">
        <UsageMeter value={35} label="Plan usage" />
        <UsageMeter value={100} label="Plan usage, all used" />
      </GallerySection>
      <GallerySection name="Progress">
        <div className="grid w-60 gap-3">
          <ProgressBar value={40} label="Render progress" />
          <ProgressBar label="Install progress" />
        </div>
        <ProgressBar variant="ring" value={65} label="Export progress" />
      </GallerySection>
      <GallerySection name="StepDots">
        <StepDots steps={["done", "working", "current", "next"]} />
      </GallerySection>
      <GallerySection name="ThinkingDots">
        <ThinkingDots label="Thinking" />
      </GallerySection>
      <GallerySection name="MediaFallback">
        {(["failed", "video"] as const).map((kind) => (
          <span key={kind} className="relative size-16 rounded-xl bg-fill">
            <MediaFailedGlyph kind={kind} />
          </span>
        ))}
      </GallerySection>
    </>
  );
}

function Headings() {
  // An element kept in a variable, so the panel header below stays short. The page heading has a
  // `Button` instead, which shows an icon alone and so needs its `aria-label` to have a name.
  const refresh = (
    <IconButton label="Refresh">
      <RefreshIcon />
    </IconButton>
  );
  // `[&>header]:mb-0` takes the bottom margin off a `header` that is a direct child, so it works
  // only while `PageHeading` has that element at its root. The empty `h-16` boxes give the bars
  // something to sit on, so their lower edge can be seen.
  return (
    <>
      <GallerySection name="PageHeading" className="block">
        <div className="rounded-xl border border-line p-6 [&>header]:mb-0">
          <PageHeading
            eyebrow="Zumo Dev"
            title="Computers"
            description="Your team’s computers and who can use them."
            actions={
              <Button variant="secondary" iconOnly aria-label="Refresh">
                <RefreshIcon />
              </Button>
            }
          />
        </div>
        <h2 className="mt-6 text-section">Section heading</h2>
      </GallerySection>
      <GallerySection name="PanelHeader">
        <div className={edged}>
          <PanelHeader>
            <span className="flex-1 px-2 text-sm">render-final.mp4</span>
            {refresh}
          </PanelHeader>
          <div className="h-16" />
        </div>
      </GallerySection>
      <GallerySection name="PanelBar">
        <div className={edged}>
          <PanelBar title="Spring Campaign">
            <VersionPicker panel current="3" versions={versions} onSelect={doNothing} />
            <IconButton label="Show info">
              <InfoIcon />
            </IconButton>
            <IconButton label="Download">
              <DownloadIcon />
            </IconButton>
          </PanelBar>
          <div className="h-16" />
        </div>
      </GallerySection>
    </>
  );
}

function Skeletons() {
  // One `Skeleton` with one label wraps the whole grid, so the shapes inside carry none of their
  // own. `content-start` keeps the two text lines at their own height at the top of the cell,
  // where the grid would otherwise stretch them. `SkeletonInline` sits in a paragraph and so has
  // to draw inline elements: a browser parsing a `div` there would end the paragraph early.
  return (
    <GallerySection name="Skeleton shapes" className="items-start gap-6">
      <Skeleton label="Loading" className="w-full">
        <div className="grid grid-cols-4 gap-3">
          <SkeletonShape shape="tile" />
          <SkeletonShape shape="block" className="aspect-video" />
          <SkeletonShape shape="bubble" className="h-12" />
          <div className="grid content-start gap-2">
            <SkeletonShape shape="title" className="w-full" />
            <SkeletonShape className="w-2/3" />
          </div>
        </div>
      </Skeleton>
      <p className="text-sm">
        Members <SkeletonInline />
      </p>
      <SkeletonCardList label="Loading" rows={2} className="w-full" />
    </GallerySection>
  );
}

function EmptyStates() {
  // Goes from the fullest form to the barest: icon, description and action, then title and
  // description, then a title alone. `*:w-full` gives each direct child the full width, so the
  // three stack.
  return (
    <GallerySection name="EmptyState" className="*:w-full">
      <div className={edged}>
        <EmptyState
          icon={FolderIcon}
          title="No projects yet"
          description="Create your first project, or start with a standalone session."
          action={{ label: "Create a project" }}
        />
      </div>
      <div className={`${edged} bg-card`}>
        <EmptyState
          size="section"
          title="No pending invitations"
          description="People you invite appear here until they join."
        />
      </div>
      <div className={`${edged} p-4`}>
        <EmptyState size="panel" title="Nothing in this folder" />
      </div>
    </GallerySection>
  );
}

function Errors() {
  // The first and the fourth notice have the same words, so what differs between them comes from
  // `retrying`. The page variant is given the error itself and no text. For `QueryState`, both
  // `pending` and the children are null, so whatever appears in the card is its own answer to the
  // failed query.
  return (
    <>
      <GallerySection name="ErrorNotice" className="grid">
        <ErrorNotice retry={doNothing}>The folder couldn’t be read.</ErrorNotice>
        <ErrorNotice variant="banner" retry={doNothing}>
          Can’t reach Zumo. Check your connection.
        </ErrorNotice>
        <div className={edged}>
          <ErrorNotice variant="strip" retry={doNothing}>
            The thread stopped updating.
          </ErrorNotice>
        </div>
        <ErrorNotice retry={doNothing} retrying>
          The folder couldn’t be read.
        </ErrorNotice>
        <div className={edged}>
          <ErrorNotice variant="page" error={failingQuery.error} retry={doNothing} />
        </div>
      </GallerySection>
      <GallerySection name="QueryState" className="block">
        <div className="rounded-2xl bg-card p-4 shadow-ui-card">
          <QueryState query={failingQuery} pending={null}>
            {null}
          </QueryState>
        </div>
      </GallerySection>
    </>
  );
}
