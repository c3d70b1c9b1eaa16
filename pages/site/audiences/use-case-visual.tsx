/*
 * Draws a mock picture of what a use case might produce. UseCaseVisual makes the frame and its
 * accessible name, Scene picks the drawing by the item's kind, and the drawings share layers such
 * as Picture and Shade. These layers are positioned without a z-index, so what comes later in the
 * markup is painted on top, and reordering them can hide the words.
 */
import type { ReactNode } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { ApiIcon, iconSize, NextIcon } from "~/pages/ui/icons.tsx";
import { FileList } from "../pieces/file-list.tsx";
import { siteAssetUrl } from "../pieces/site-asset-url.ts";
import { campaignImages, type UseCase } from "./use-cases.ts";

interface UseCaseVisualProps {
  readonly item: UseCase;
  readonly featured: boolean;
}

/** What an example's work might look like. To assistive technology it is one picture. */
export function UseCaseVisual({ item, featured }: UseCaseVisualProps) {
  // These two kinds are laid out in normal flow and give the frame its height, with a minimum of
  // 18rem. The other scenes lie in an absolute layer, which adds no height, so their frame needs
  // an aspect ratio or it would collapse.
  const isDrawn = item.kind === "api" || item.kind === "pipeline";
  // The label is built from the title in lower case, so "Launch Film" would give "Illustrative
  // launch film output". Everything inside is hidden from assistive technology, which is why the
  // pictures below have an empty alt.
  return (
    <div
      role="img"
      aria-label={`Illustrative ${item.title.toLowerCase()} output`}
      className={cn(
        "relative overflow-hidden rounded-3xl bg-fill",
        isDrawn ? "grid min-h-72 content-center" : "aspect-3/2 sm:aspect-video",
        featured && "md:aspect-auto md:min-h-96",
      )}
    >
      <div aria-hidden className={isDrawn ? "contents" : "absolute inset-0"}>
        <Scene item={item} />
      </div>
    </div>
  );
}

function Scene({ item }: { readonly item: UseCase }): ReactNode {
  switch (item.kind) {
    case "edit":
      return <VideoEdit {...item} />;
    case "shorts":
      return <Shorts {...item} />;
    case "variants":
      return <Variants {...item} />;
    case "motion":
      return <MotionTitle {...item} />;
    case "world":
      return <WorldConcept {...item} />;
    case "localize":
      return <Localized {...item} />;
    case "api":
      return <ApiCard />;
    case "pipeline":
      return <Pipeline />;
    default:
      // A kind without a case above fails to compile here.
      return item satisfies never;
  }
}

/**
 * Keeps the members of UseCase whose whole kind lies within Kind. Kinds that share a member must
 * be named together, or the result is never.
 */
type Drawn<Kind extends UseCase["kind"]> = Extract<UseCase, { readonly kind: Kind }>;

/**
 * The label sits 4rem above the bottom edge to clear the timeline, whose strip ends at 3rem and
 * whose marker reaches up to 3.75rem.
 */
function VideoEdit({ image, label }: Drawn<"edit" | "world">) {
  return (
    <>
      <Picture name={image} />
      <Shade />
      <span className="absolute inset-5 border border-media-guide/50" />
      <span className="absolute start-8 top-7 font-mono text-xs text-on-media">00:00:12:08</span>
      <p className="absolute inset-x-8 bottom-16 text-3xl font-semibold text-balance text-on-media max-sm:text-xl">
        {label}
      </p>
      <Timeline />
    </>
  );
}

/**
 * Pairs a caption with the tilt of its frame. The caption is also the key, so it must not repeat.
 */
const shortCaptions = [
  ["Start here", "-rotate-6"],
  ["The good part", "-translate-y-[5%] rotate-3"],
  ["Watch this", "rotate-6"],
] as const;

/**
 * Three frames of one quarter of the width and two gaps of 3% take up 81%, and the rest is split
 * evenly on both sides. All three show the same image.
 */
function Shorts({ image }: Drawn<"shorts" | "localize">) {
  return (
    <div className="flex size-full items-center justify-center gap-[3%] bg-accent-tint">
      {shortCaptions.map(([caption, turn]) => (
        <div
          key={caption}
          className={cn(
            "relative aspect-9/16 w-1/4 overflow-hidden rounded-2xl border-4 border-paper-black shadow-ui-overlay",
            turn,
          )}
        >
          <Picture name={image} width={240} height={400} />
          <p className="absolute inset-x-[8%] bottom-[12%] rounded-lg bg-paper px-1 py-1.5 text-center text-xs font-semibold text-on-white">
            {caption}
          </p>
        </div>
      ))}
    </div>
  );
}

/**
 * Matched to the captions by position, so that one image looks like three different shots. The
 * last crop also enlarges the picture, and the frame cuts off what sticks out.
 */
const variantCrops = ["object-left", "object-center", "scale-125 object-right"] as const;

function Variants({ image, variants }: Drawn<"variants">) {
  return (
    <div className="flex size-full items-center justify-center gap-[3%] bg-stage px-[5%]">
      {variants.map((caption, index) => (
        <div
          key={caption}
          className={cn(
            "relative aspect-3/4 flex-1 overflow-hidden rounded-2xl shadow-ui-raised",
            index === 1 && "-translate-y-[5%]",
          )}
        >
          <Picture name={image} width={240} height={320} className={variantCrops[index]} />
          <Shade />
          <p className="absolute inset-x-[8%] bottom-[6%] text-sm font-semibold text-balance text-on-media">
            {caption}
          </p>
        </div>
      ))}
    </div>
  );
}

/**
 * The two ellipses have no offsets of their own. They are centered by place-items-center on the
 * grid around them, and tilted 12 degrees each way so that they cross behind the label.
 */
function MotionTitle({ label }: Drawn<"motion">) {
  return (
    <div className="grid size-full place-items-center bg-inverse text-fg-inverse">
      <span className="absolute h-1/2 w-3/4 rotate-12 rounded-[50%] border border-current opacity-40" />
      <span className="absolute h-1/2 w-3/4 -rotate-12 rounded-[50%] border border-current opacity-40" />
      <p className="-rotate-6 text-4xl font-semibold max-sm:text-2xl">{label}</p>
      <div className="absolute inset-x-6 bottom-5 grid gap-2 font-mono text-xs opacity-60">
        {["Position", "Rotation"].map((track) => (
          <span key={track} className="flex items-center gap-3">
            {track}
            <span className="flex-1 border-t border-current" />
          </span>
        ))}
      </div>
    </div>
  );
}

/**
 * The nine cells have to match the grid of three columns and three rows. The card comes after them
 * and so covers the lower part of the lines.
 */
function WorldConcept({ image, label }: Drawn<"edit" | "world">) {
  return (
    <>
      <Picture name={image} />
      <div className="absolute inset-5 grid grid-cols-3 grid-rows-3 border border-media-guide/60">
        {Array.from({ length: 9 }, (_, cell) => (
          <span key={cell} className="border border-media-guide/30" />
        ))}
      </div>
      <div className="absolute inset-x-8 bottom-8 rounded-2xl bg-card p-4 shadow-ui-raised">
        <p className="text-xl font-semibold">{label}</p>
        <p className="text-xs text-fg-secondary">References · concepts · working scenes</p>
      </div>
    </>
  );
}

function Localized({ image }: Drawn<"shorts" | "localize">) {
  return (
    <>
      <Picture name={image} />
      <PaperNote className="start-[6%] top-[10%] -rotate-6">À votre image</PaperNote>
      <PaperNote className="end-[6%] top-[40%] rotate-6 text-end">Make it yours</PaperNote>
      <PaperNote className="start-[14%] bottom-[9%] -rotate-3" language="ja">
        あなたらしく
      </PaperNote>
    </>
  );
}

interface PictureProps {
  readonly name: keyof typeof campaignImages;
  readonly width?: number;
  readonly height?: number;
  /**
   * Undefined is allowed explicitly because Variants looks its crop up by index.
   */
  readonly className?: string | undefined;
}

/**
 * Fills the nearest positioned ancestor, so a frame that should hold the picture needs the
 * relative class, as in Shorts and Variants. Width and height only tell the browser the
 * proportions; the classes set the size on screen.
 */
function Picture({ name, width = 640, height = 480, className }: PictureProps) {
  return (
    <img
      src={siteAssetUrl(campaignImages[name])}
      alt=""
      width={width}
      height={height}
      loading="lazy"
      className={cn("absolute inset-0 size-full object-cover", className)}
    />
  );
}

/** Keeps words readable on any picture. */
function Shade() {
  // Darkest at the bottom, where the captions stand, and fully clear from 90% of the height. Place
  // it after the picture and before the words.
  return <span className="absolute inset-0 bg-linear-to-t from-scrim-strong to-transparent to-90%" />;
}

/**
 * With a basis of zero, widths follow the grow factors alone. These add up to 15, so the first
 * clip takes 2/15 of the space left by the gaps. The marker is positioned absolutely and takes no
 * share.
 */
function Timeline() {
  const clips = [
    "grow-2 bg-success",
    "grow-3 bg-premium",
    "grow bg-warning",
    "grow-2 bg-premium",
    "grow-3 bg-success",
    "grow bg-warning",
    "grow-2 bg-premium",
    "grow bg-premium",
  ];
  // Some class strings occur twice, so the key needs the index as well.
  return (
    <div className="absolute inset-x-8 bottom-8 flex h-4 gap-0.5">
      {clips.map((clip, index) => (
        <span key={`${index}${clip}`} className={cn("basis-0 rounded-xs", clip)} />
      ))}
      <span className="absolute start-1/2 -top-3 -bottom-2 border-s border-accent" />
    </div>
  );
}

interface PaperNoteProps {
  readonly className: string;
  /**
   * Sets the lang attribute, which lets the browser choose suitable glyphs for the Japanese note.
   * Left out, it adds no attribute.
   */
  readonly language?: string;
  readonly children: string;
}

function PaperNote({ className, language, children }: PaperNoteProps) {
  return (
    <p
      lang={language}
      className={cn(
        "absolute rounded-sm bg-paper px-4 py-2.5 text-xl font-medium text-on-white shadow-ui-on-media",
        className,
      )}
    >
      {children}
    </p>
  );
}

/**
 * Only shown as text and never run. The pre element keeps its line breaks, and pre-wrap lets long
 * lines fold on narrow screens.
 */
const sampleRequest = `{
  brief: "Make a launch video",
  assets: ["product-photos/"],
  formats: ["16:9", "9:16"],
}`;

/**
 * The files answer the sample request: one film for each of its two formats, and the project
 * folder.
 */
function ApiCard() {
  return (
    <div className="m-5 grid gap-4 rounded-2xl bg-card p-5 shadow-ui-raised md:m-8">
      <p className="flex items-center gap-2 text-sm text-fg-secondary">
        <ApiIcon size={iconSize.md} className="text-accent-fg" />
        Creative job · illustrative request
      </p>
      <pre className="font-mono text-xs/6 whitespace-pre-wrap">{sampleRequest}</pre>
      <FileList files={["launch.mp4", "launch-vertical.mp4", "project/"]} />
    </div>
  );
}

/**
 * An arrow goes before each box but the first, so three boxes get two arrows. The wrapper has
 * display contents, which makes arrow and box direct items of the flex row. Below the sm width the
 * row becomes a column, and the arrows turn by 90 degrees to follow it.
 */
function Pipeline() {
  const boxes = [
    ["Product", "Photos + details"],
    ["ZumoScript", "Creative workflow"],
    ["Assets", "Images + video"],
  ];
  return (
    <div className="flex items-center justify-center gap-3 p-5 max-sm:flex-col md:p-8">
      {boxes.map(([name, detail], index) => (
        <span key={name} className="contents">
          {index > 0 && <NextIcon size={iconSize.lg} className="text-accent-fg max-sm:rotate-90" />}
          <span className="min-w-0 flex-1 rounded-2xl bg-card px-3 py-5 text-center shadow-ui-raised max-sm:w-full">
            <span className="block text-base font-semibold">{name}</span>
            <span className="text-xs text-fg-secondary">{detail}</span>
          </span>
        </span>
      ))}
    </div>
  );
}
