/*
 * Draws the figure for one section of an audience story, purely from the props it is given.
 * AudienceStoryFigure puts the caption around the drawing, Content picks a component by the
 * visual's kind, and that component receives the visual's fields as its own props. The picture
 * travels beside the visual and is passed on to Formats alone.
 */
import type { ReactNode } from "react";
import { FolderIcon, iconSize } from "~/pages/ui/icons.tsx";
import { siteFlags } from "../flags.ts";
import { FileList } from "../pieces/file-list.tsx";
import { ArrowLink } from "../pieces/links.tsx";
import { LookPicture } from "../pieces/look-picture.tsx";
import { Figure, Quote, StepNumber } from "../pieces/sections.tsx";
import type { StoryVisual } from "./audience-stories.ts";

interface AudienceStoryFigureProps {
  readonly visual: StoryVisual;
  /** What the figures of formats show. */
  readonly image: string;
}

export function AudienceStoryFigure(props: AudienceStoryFigureProps) {
  return (
    <Figure caption="Illustrative project">
      <Content {...props} />
    </Figure>
  );
}

function Content({ visual, image }: AudienceStoryFigureProps): ReactNode {
  switch (visual.kind) {
    case "team":
    case "steps":
      return <Steps {...visual} />;
    case "files":
      return <Files {...visual} />;
    case "review":
      return <Review {...visual} />;
    case "formats":
      return <Formats {...visual} image={image} />;
    case "workflow":
      return <Workflow {...visual} />;
    default:
      // Reached only by a kind that has no case above. Such a kind would leave visual with a type
      // other than never, and the satisfies check then stops the build.
      return visual satisfies never;
  }
}

/**
 * Extract keeps a member of the union only if its whole kind fits Kind. Drawn<"team"> would be
 * never, because that member's kind may also be steps or formats, so the three have to be named
 * together even where a component is given just one or two of them.
 */
type Drawn<Kind extends StoryVisual["kind"]> = Extract<StoryVisual, { readonly kind: Kind }>;

/**
 * Serves both team and steps; the kind decides only what stands on the left, a look or a number.
 * Looks are counted from 1, so the three members of a team get 1, 2 and 3, and index 0 is left to
 * the agent that replies in Review.
 */
function Steps({ kind, title, items }: Drawn<"team" | "steps" | "formats">) {
  return (
    <>
      <FigureTitle>{title}</FigureTitle>
      <ol className="grid gap-2">
        {items.map((item, index) => (
          <li
            key={item.title}
            className="grid grid-cols-[3rem_1fr] items-center gap-3 rounded-2xl bg-card p-3 shadow-ui-edge"
          >
            {kind === "team" ? (
              <LookPicture index={index + 1} size={48} />
            ) : (
              <span className="justify-self-center">
                <StepNumber index={index} />
              </span>
            )}
            <span>
              <h3 className="text-base font-medium">{item.title}</h3>
              <p className="text-sm text-fg-secondary">{item.copy}</p>
            </span>
          </li>
        ))}
      </ol>
    </>
  );
}

function Files({ title, files, note }: Drawn<"files">) {
  return (
    <>
      <FigureTitle>
        <FolderIcon size={iconSize.lg} aria-hidden className="text-accent-fg" />
        {title}
      </FigureTitle>
      <FileList files={files} />
      <Quote className="mt-6">{note}</Quote>
    </>
  );
}

function Review({ note, reply, files }: Drawn<"review">) {
  return (
    <>
      <Quote className="text-2xl font-medium">{note}</Quote>
      <div className="mt-6 grid grid-cols-[2.5rem_1fr] gap-3 border-t border-line pt-5">
        <LookPicture index={0} size={40} />
        <div className="grid gap-3">
          <p className="text-base">
            <span className="block text-sm font-medium">Zumo</span>
            {reply}
          </p>
          <FileList files={files} />
        </div>
      </div>
    </>
  );
}

/**
 * Shows one image three times and changes only the crop: index 1 gets 3:4, indexes 0 and 2 a
 * square. Through object-cover each shape is filled by trimming the picture, not by stretching it.
 * The alt text is empty because the title and copy below carry the meaning.
 */
function Formats({ title, items, image }: Drawn<"team" | "steps" | "formats"> & { readonly image: string }) {
  return (
    <>
      <FigureTitle>{title}</FigureTitle>
      <div className="grid grid-cols-3 items-center gap-3">
        {items.map((item, index) => (
          <div key={item.title}>
            <img
              src={image}
              alt=""
              width={240}
              height={320}
              loading="lazy"
              className={`w-full rounded-xl object-cover ${index === 1 ? "aspect-3/4" : "aspect-square"}`}
            />
            <h3 className="mt-3 text-base font-medium max-sm:text-xs">{item.title}</h3>
            <p className="text-sm text-fg-secondary">{item.copy}</p>
          </div>
        ))}
      </div>
    </>
  );
}

/**
 * The line along the start of the list links the input box above with the output box below, so the
 * steps read as the way from one to the other.
 */
function Workflow({ title, input, steps, output, next }: Drawn<"workflow">) {
  return (
    <>
      <FigureTitle>{title}</FigureTitle>
      <p className="rounded-xl bg-card px-4 py-3 text-sm shadow-ui-edge">{input}</p>
      <ol className="ms-6 grid gap-3 border-s border-accent py-5 ps-5 text-sm">
        {steps.map((step, index) => (
          <li key={step} className="flex items-baseline gap-3">
            <StepNumber index={index} />
            {step}
          </li>
        ))}
      </ol>
      <p className="rounded-xl bg-card px-4 py-3 text-sm font-medium shadow-ui-edge">{output}</p>
      <p className="mt-5 border-t border-line pt-4 text-sm text-fg-secondary">{next}</p>
      {siteFlags.products && (
        <ArrowLink to="/api" hash="zumoscript" leaves>
          Explore ZumoScript
        </ArrowLink>
      )}
    </>
  );
}

/**
 * A flex row, so that an icon can stand before the words, as in Files.
 */
function FigureTitle({ children }: { readonly children: ReactNode }) {
  return <p className="mb-4 flex items-center gap-3 text-xl font-medium">{children}</p>;
}
