/*
 * Puts together the gallery of work pieces: buttons, chips, a skill card, versions, the states a
 * step can be in, and the sections for cards, rows and media brought in from neighboring modules.
 * GalleryWork owns the media filter and passes its value and setter both to the chips near the top
 * and to the media section at the bottom, so a choice in either place shows in both. Versions
 * keeps a separate state of its own, and the remaining local sections are drawn from constants.
 */
import { useState } from "react";
import { ListItemCardSkeleton, ListItemGrid } from "~/pages/settings/skills/skill-cards.tsx";
import { Badge } from "~/pages/ui/badge.tsx";
import { Button, ButtonCount } from "~/pages/ui/button.tsx";
import { CardTitle } from "~/pages/ui/card.tsx";
import { Chip, ChipGroup, chipVariants } from "~/pages/ui/chip.tsx";
import { formatCreditPrice } from "~/pages/ui/format.ts";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { DownloadIcon, MoreIcon, SettingsIcon } from "~/pages/ui/icons.tsx";
import { ListItemCard } from "~/pages/ui/list-item-card.tsx";
import { MediaTile } from "~/pages/ui/media/media-tile.tsx";
import { StateRow, StepList, StepRow } from "~/pages/ui/rows.tsx";
import { ShimmerText } from "~/pages/ui/shimmer-text.tsx";
import { StateGlyph } from "~/pages/ui/state-glyph.tsx";
import { VersionList, VersionPicker } from "~/pages/ui/versions.tsx";
import { demoMedia, demoVersions, doNothing } from "./demo-media.ts";
import { GallerySection } from "./frame.tsx";
import { type MediaFilter, mediaFilters } from "./media-filters.ts";
import { GalleryMedia } from "./media.tsx";
import { GalleryMetaLine } from "./meta-line.tsx";
import { GalleryWorkCards } from "./work-cards.tsx";
import { GalleryWorkRows } from "./work-rows.tsx";

/**
 * Pairs of a state and its sample detail, shown in this order. The const assertion keeps each
 * state a literal type; without it the pairs would widen to arrays of plain strings, and the state
 * prop would lose its check.
 */
const states = [
  ["queued", "Up next"],
  ["working", "Rendering frames"],
  ["needs", "Waiting on you"],
  ["failed", "Blender stopped at frame 74"],
  ["blocked", "Needs Blender on this Mac"],
  ["stopped", "Stopped by you"],
  ["skipped", "You gave your own photos"],
  ["done", "3 stills"],
] as const;

/** The pieces that show what the agent makes, and what it costs. */
export function GalleryWork() {
  // Held here because two sections far apart in the tree need the same value. Moving it into one
  // of them would leave the other out of step.
  const [filter, setFilter] = useState<MediaFilter>("all");
  // A row's title is made from its state by raising the first letter, so "queued" becomes
  // "Queued", and the state doubles as the React key, which means it may appear only once in the
  // list. The detail is wrapped in a shimmer for "working" alone. The three loose glyphs after the
  // list show that same state at 0.25, 0.6 and 0.9 progress.
  return (
    <>
      <WorkButtons />
      <WorkChips filter={filter} onFilter={setFilter} />
      <GallerySection
        name="Skill card: flat, with a film and a menu on hover, focus or touch"
        className="block w-full"
      >
        <ListItemGrid>
          <ListItemCard
            name="/motion"
            tag={<Chip variant="tag">By Zumo</Chip>}
            line="Make motion pieces from a brief."
            label="/motion. View details"
            picture={<img src={demoMedia.train} alt="" />}
            onOpen={doNothing}
            menu={
              <IconButton label="More for /motion">
                <MoreIcon />
              </IconButton>
            }
          />
          <ListItemCardSkeleton />
        </ListItemGrid>
      </GallerySection>
      <GalleryMetaLine />
      <Versions />
      <GallerySection name="State language" className="items-start">
        <div className="w-full max-w-140">
          <StepList>
            {states.map(([state, detail]) => (
              <StepRow
                key={state}
                state={state}
                title={state.charAt(0).toUpperCase() + state.slice(1)}
                detail={state === "working" ? <ShimmerText>{detail}</ShimmerText> : detail}
              />
            ))}
          </StepList>
        </div>
        {[0.25, 0.6, 0.9].map((progress) => (
          <StateGlyph key={progress} state="working" progress={progress} />
        ))}
      </GallerySection>
      <GallerySection
        name="StepLine: a step in a card or thread, flush with its words"
        className="max-w-110 flex-col items-start text-base"
      >
        <StateRow state="working">
          <ShimmerText>Making square posts</ShimmerText>
        </StateRow>
        <StateRow state="needs">Waiting for your answer</StateRow>
        <StateRow state="blocked">
          Your organization’s one cloud computer is in use.
          <span className="text-sm text-fg-secondary">
            Connect a Mac to run this, or try again once it’s free.
          </span>
          <Button size="sm" round className="self-start">
            Try again
          </Button>
        </StateRow>
      </GallerySection>
      <GalleryWorkCards />
      <GalleryWorkRows />
      <GalleryMedia filter={filter} onFilter={setFilter} />
    </>
  );
}

/**
 * Sets the variants side by side, then disabled and pending, then three sizes. Disabled and
 * pending are separate props, and the pending samples come with and without an icon and a variant,
 * because each mix has to be looked at.
 */
function WorkButtons() {
  // The size list needs its const assertion so that each entry stays one of the literal sizes; as
  // plain strings they would not fit the size prop. The first button is the one that carries a
  // price, formatted from 0.45.
  return (
    <GallerySection name="Button hierarchy: one red, carrying its cost">
      <Button size="sm">
        Make 3 stills <ButtonCount>{formatCreditPrice(0.45)}</ButtonCount>
      </Button>
      <Button size="sm" variant="soft">
        Not now
      </Button>
      <Button size="sm" variant="ghost">
        Change
      </Button>
      <Button size="sm" disabled>
        Pick 2 to test
      </Button>
      <Button size="sm" variant="soft" pending>
        Sending
      </Button>
      <Button size="sm" pending>
        Rendering…
      </Button>
      <Button size="sm" variant="soft" pending>
        <DownloadIcon />
        Downloading
      </Button>
      {(["xs", "sm", "md"] as const).map((size) => (
        <Button key={size} size={size} variant="soft">
          <DownloadIcon />
          Download
        </Button>
      ))}
    </GallerySection>
  );
}

/**
 * The contract of a controlled filter: the component shows what it is given, keeps no copy, and
 * reports a choice upward.
 */
interface FilterProps {
  readonly filter: MediaFilter;
  /**
   * Gets the newly chosen filter. Until the owner stores it and renders again, the chips go on
   * showing the old one.
   */
  readonly onFilter: (filter: MediaFilter) => void;
}

/**
 * Both chip groups get the same value and callback, so pressing a chip in one moves the other as
 * well.
 */
function WorkChips({ filter, onFilter }: FilterProps) {
  // The first group takes the filter items whole, while the one on a filled ground gets copies
  // with just value and label, which leaves out anything else an item carries. The pressable chip
  // is a real button wearing the chip's classes, so it takes keyboard focus like other buttons;
  // the plain chips beside it are for reading.
  return (
    <GallerySection name="Chips, filters, badges and words over media">
      <Chip>16:9</Chip>
      <Chip>2K</Chip>
      <button type="button" className={chipVariants({ pressable: true })}>
        <SettingsIcon />
        Medium effort
      </button>
      <Chip>
        <img src={demoMedia.mug} alt="" />
        mug-photo.jpg
      </Chip>
      <ChipGroup aria-label="Show" value={filter} onValueChange={onFilter} items={mediaFilters} />
      <div className="rounded-xl bg-fill p-2">
        <ChipGroup
          aria-label="Show"
          variant="on-fill"
          value={filter}
          onValueChange={onFilter}
          items={mediaFilters.map(({ value, label }) => ({ value, label }))}
        />
      </div>
      <Chip variant="tag">By Zumo</Chip>
      <Badge tone="warning">Needs you</Badge>
      <Badge tone="danger">Failed</Badge>
      <Badge tone="sky">bash</Badge>
      <Badge tone="lilac">view_image</Badge>
      <Badge tone="peach">generate_media</Badge>
      <Badge tone="sage">present_artifact</Badge>
      <Badge tone="sand">report_progress</Badge>
      <Badge>Draft</Badge>
      <div className="w-64">
        <MediaTile
          poster={demoMedia.train}
          video={demoMedia.trainClip}
          seconds={5}
          corner={<Chip variant="on-media">v2</Chip>}
        />
      </div>
    </GallerySection>
  );
}

/**
 * The second picker and the open list share one state, so selecting in either moves both. The
 * first picker is fixed at "1" and gets no list and no handler.
 */
function Versions() {
  // Versions are named by strings here, so the start is "2" in quotes; the number 2 would not
  // equal it in a strict comparison.
  const [current, setCurrent] = useState("2");
  return (
    <GallerySection name="Versions" className="items-start gap-6">
      <CardTitle version={<VersionPicker current="1" />}>Kiln mug launch kit</CardTitle>
      <CardTitle version={<VersionPicker current={current} versions={demoVersions} onSelect={setCurrent} />}>
        Zumo in 15 seconds
      </CardTitle>
      <div className="w-72">
        <VersionList versions={demoVersions} current={current} onSelect={setCurrent} />
      </div>
    </GallerySection>
  );
}
