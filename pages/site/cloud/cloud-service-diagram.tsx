/*
 * Draws one illustration per cloud service out of plain markup, with no image files. The figure
 * supplies the ground and passes its kind on; the diagram looks that kind up in a table and gets a
 * spoken description and a component to render. The pictures share a few small pieces for boxes,
 * tags and the lines between them. Everything in them is fixed sample content, so nothing is
 * loaded or updated.
 */
import type { ReactNode } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import {
  BranchIcon,
  DocumentIcon,
  DownIcon,
  FolderIcon,
  iconSize,
  NetworkIcon,
  SearchIcon,
  TerminalIcon,
} from "~/pages/ui/icons.tsx";
import type { CloudServiceKey } from "./cloud-services.ts";

/** A service's picture on a dotted ground. */
export function CloudServiceFigure({ kind }: { readonly kind: CloudServiceKey }) {
  // The frame is a flex row with a minimum height, so the diagram inside stretches to that height
  // and can center a short picture vertically.
  return (
    <div className="flex min-h-100 rounded-3xl bg-stage bg-[radial-gradient(var(--ui-line-strong)_1px,transparent_1px)] bg-size-[16px_16px] p-5 shadow-ui-edge sm:p-10">
      <CloudServiceDiagram kind={kind} />
    </div>
  );
}

function CloudServiceDiagram({ kind }: { readonly kind: CloudServiceKey }) {
  // The table is a const declared further down. Reading it here is fine because this runs at
  // render time, after the module has loaded; a read at the top level above it would throw.
  // Picture has a capital letter because JSX would take a lowercase name for an HTML tag.
  const { description, Picture } = diagrams[kind];
  // With the img role, assistive technology gets the label and not the markup inside. The
  // description therefore has to carry what the picture says, and a change to one usually needs a
  // change to the other. Links or buttons don't belong inside a picture for the same reason.
  return (
    <div
      role="img"
      aria-label={description}
      className="mx-auto flex w-full max-w-sm flex-col items-center justify-center text-sm"
    >
      <Picture />
    </div>
  );
}

/**
 * The Record asks for an entry per service key, so a new service fails to compile until it has a
 * picture and a description. Each Picture returns a fragment, which makes its pieces direct
 * children of the diagram's centered column; a wrapper element would take them out of that layout.
 */
const diagrams: Readonly<
  Record<CloudServiceKey, { readonly description: string; readonly Picture: () => ReactNode }>
> = {
  gateway: {
    description:
      "One application calls the gateway, which reaches an image model on Zumo’s account, a video model on your own key, and a 3D model.",
    // Each model row draws its own part of the tree: a vertical line at its start and a short
    // branch to its box. The 6px is half of the row's 12px top padding, which puts the branch at
    // the middle of the box and not of the row. With a 48px box the row is 60px high, and 30 + 6 =
    // 36 is also 12 + 24. The last row's vertical line ends at that point, so the tree doesn't run
    // on below it.
    Picture: () => (
      <>
        <Box>
          Your application <Tag>ONE API</Tag>
        </Box>
        <Connector />
        <AccentBox>
          <NetworkIcon size={iconSize.lg} aria-hidden />
          Zumo Gateway
        </AccentBox>
        <div className="w-full ps-6">
          {[
            ["Nano Banana Pro", "Images", "ZUMO ACCOUNT"],
            ["Runway Gen-4", "Video", "YOUR KEY"],
            ["Hunyuan3D", "3D", "ZUMO ACCOUNT"],
          ].map(([model, media, account]) => (
            <div
              key={model}
              className={cn(
                "relative ps-6 pt-3 before:absolute before:start-0 before:top-0 before:h-full before:border-s",
                "before:border-accent last:before:h-[calc(50%+6px)] after:absolute after:start-0",
                "after:top-[calc(50%+6px)] after:w-6 after:border-t after:border-accent",
              )}
            >
              <Box>
                <span>
                  <span className="block font-medium">{model}</span>
                  <span className="text-xs text-fg-tertiary">{media}</span>
                </span>
                <Tag>{account}</Tag>
              </Box>
            </div>
          ))}
        </div>
      </>
    ),
  },
  workflows: {
    description:
      "An application sends a product photo and sizes to a hosted ad workflow, gets a run back, follows it and receives a finished ad set.",
    // Name and detail share one span because the boxes are flex rows: as separate children they
    // would stand side by side. In the list below, the padding comes from the parent and reaches
    // direct children, so a new row needs no padding of its own but must not be nested deeper.
    Picture: () => (
      <>
        <Box>
          <span>
            <span className="block font-medium">Your application</span>
            <span className="text-xs text-fg-tertiary">product photo + sizes</span>
          </span>
        </Box>
        <Arrow />
        <AccentBox>
          <span>
            <span className="block font-medium">Weekly ads workflow</span>
            <span className="text-xs">Accept the request. Start a run.</span>
          </span>
        </AccentBox>
        <Connector />
        <div className="w-full divide-y divide-line rounded-xl bg-card shadow-ui-card *:px-4 *:py-3">
          <p>Run → follow progress</p>
          <p>Generate → retouch → resize</p>
          <p className="flex items-center gap-2">
            <FolderIcon size={iconSize.md} aria-hidden className="text-fg-tertiary" />
            ads/week-44/
          </p>
        </div>
      </>
    ),
  },
  storage: {
    description:
      "A search by content finds a photo and a render of the campaign project on the main branch, which people, agents and computers share.",
    // The search words appear in neither path; the text under each path shows why the file was
    // found. Keep those texts close to the query when changing it, or the picture stops making its
    // point. Paths are the React keys here, so they must differ.
    Picture: () => (
      <>
        <Box className="justify-start gap-3 rounded-full">
          <SearchIcon size={iconSize.md} aria-hidden className="text-fg-tertiary" />
          tan bag on concrete
        </Box>
        <div className="mt-2 w-full divide-y divide-line rounded-xl bg-card shadow-ui-card">
          {[
            ["shoots/spring/IMG_2231.jpg", "Tan leather bag on a concrete step, morning light"],
            ["renders/bag_v7.png", "Tan tote on a grey plinth, soft shadow"],
          ].map(([path, text]) => (
            <div key={path} className="flex gap-3 px-4 py-3">
              <DocumentIcon size={iconSize.md} aria-hidden className="mt-0.5 text-fg-tertiary" />
              <span>
                <span className="block font-mono text-xs/5">{path}</span>
                <span className="text-xs text-fg-tertiary">{text}</span>
              </span>
            </div>
          ))}
        </div>
        <Connector />
        <Box className="text-xs">
          <span className="flex items-center gap-2 font-medium">
            <BranchIcon size={iconSize.md} aria-hidden />
            main
          </span>
          <span className="text-fg-tertiary">Every change is a version</span>
        </Box>
        <div className="mt-4 flex w-full justify-around">
          <Tag>PEOPLE</Tag>
          <Tag>AGENTS</Tag>
          <Tag>COMPUTERS</Tag>
        </div>
      </>
    ),
  },
  computers: {
    description:
      "A cloud computer runs FFmpeg to assemble a project’s clips. Storage keeps what goes in and what comes out after the computer is gone.",
    // The bar is a still image of progress: of 16 segments, 0 to 10 are filled and 11 to 15 are
    // not, so 11 / 16 or about 69 percent. Index keys do no harm since the segments never change
    // order. The storage box stands outside the dashed border of the computer, which is how the
    // picture shows that files remain when the machine is gone.
    Picture: () => (
      <>
        <div className="w-full rounded-2xl border border-dashed border-line-strong bg-stage p-4">
          <p className="mb-3 flex items-center justify-between">
            <Tag>CLOUD COMPUTER</Tag>
            <TerminalIcon size={iconSize.md} aria-hidden className="text-fg-tertiary" />
          </p>
          <div className="rounded-xl bg-canvas p-4 font-mono text-xs/5 text-fg scheme-dark">
            <p className="mb-3 text-fg-tertiary">/workspace/campaign</p>
            <p>
              <span className="text-accent-fg">$</span> ffmpeg -f concat
            </p>
            <p className="ps-4">-i clips.txt</p>
            <p className="ps-4">outputs/campaign.mp4</p>
            <div className="mt-4 mb-2 flex gap-0.5">
              {Array.from({ length: 16 }, (_, segment) => (
                <span
                  key={segment}
                  className={cn("h-1.5 flex-1", segment < 11 ? "bg-accent" : "bg-fill-strong")}
                />
              ))}
            </div>
            <p className="text-fg-tertiary">ASSEMBLING THE CUT</p>
          </div>
          <div className="mt-3 flex flex-wrap justify-between gap-2">
            {["FFMPEG", "BLENDER", "PYTHON", "GPU"].map((tool) => (
              <Tag key={tool}>{tool}</Tag>
            ))}
          </div>
        </div>
        <Arrow />
        <Box className="justify-start gap-3">
          <FolderIcon size={iconSize.lg} aria-hidden className="text-fg-tertiary" />
          <span>
            <span className="block font-medium">Storage</span>
            <span className="text-xs text-fg-tertiary">The files outlive the machine.</span>
          </span>
        </Box>
      </>
    ),
  },
  artifacts: {
    description:
      "A client review gallery that an agent has built is previewed, then published with the client’s picks and comments kept.",
    // Reads from top to bottom as preview, then publish. The accent box looks like a button but is
    // a plain div, in keeping with a picture that is announced as one image.
    Picture: () => (
      <>
        <div className="w-full overflow-hidden rounded-xl bg-card shadow-ui-card">
          <p className="flex justify-between border-b border-line px-4 py-2.5 text-xs">
            Spring campaign review <span className="text-fg-tertiary">Preview</span>
          </p>
          <div className="px-4 pt-3 pb-2">
            <p className="mb-1 text-xl font-medium">Concepts</p>
            {[
              ["Concept A", "2 picks"],
              ["Concept B", "1 comment"],
              ["Concept C", "Approved"],
            ].map(([name, state]) => (
              <p key={name} className="flex justify-between border-t border-line-subtle py-2.5">
                {name} <span className="text-fg-tertiary">{state}</span>
              </p>
            ))}
          </div>
        </div>
        <Arrow />
        <AccentBox>Publish the reviewed version</AccentBox>
        <p className="mt-3 text-center text-xs text-fg-tertiary">
          A stable address. Picks and comments that persist.
        </p>
      </>
    ),
  },
};

/**
 * Children are spread to both ends of the row, so a text and a tag end up on opposite sides. Wrap
 * parts that belong together in one element. The optional className is added after the base
 * classes, for callers that want another alignment or shape.
 */
function Box({ className, children }: { readonly className?: string; readonly children: ReactNode }) {
  return (
    <div
      className={cn(
        "flex min-h-12 w-full items-center justify-between gap-3 rounded-xl bg-card px-4 py-2 shadow-ui-card",
        className,
      )}
    >
      {children}
    </div>
  );
}

/**
 * Centers its children instead of spreading them, so an icon and a text stay together in the
 * middle.
 */
function AccentBox({ children }: { readonly children: ReactNode }) {
  return (
    <div className="flex min-h-13 w-full items-center justify-center gap-2 rounded-xl bg-accent px-4 py-2 text-center font-medium text-white">
      {children}
    </div>
  );
}

/**
 * Accepts undefined because the gateway rows are plain string arrays, and with TypeScript's
 * unchecked index option a value taken from one may be undefined. React would then render an empty
 * span.
 */
function Tag({ children }: { readonly children: string | undefined }) {
  return <span className="font-mono text-xs tracking-wide text-fg-tertiary">{children}</span>;
}

/**
 * The height takes effect because the parent is a flex column, which turns the span into a block;
 * in running text it would be ignored. It has no margin, so the line touches the boxes above and
 * below.
 */
function Connector() {
  return <span className="h-5 border-s border-accent" />;
}

/**
 * Unlike the connector, it keeps a margin on both sides, so it reads as a step from one box to the
 * next and not as a line joining them.
 */
function Arrow() {
  return <DownIcon size={iconSize.lg} aria-hidden className="my-2 text-accent-fg" />;
}
