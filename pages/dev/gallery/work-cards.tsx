/*
 * Shows the card family in one gallery section, filled with fixed sample words, prices and
 * pictures. GalleryWorkCards places five local components among cards written inline, and each of
 * the five returns one self-contained example without props or state. Prices and estimated
 * durations pass through the shared formatters, while counts, versions and other facts are typed
 * by hand, so they have to be kept in step with the rows and clips they describe. The buttons
 * either have no handler or get one that does nothing.
 */
import { AppIcon } from "~/pages/agent-pages/apps/app-icon.tsx";
import { Badge } from "~/pages/ui/badge.tsx";
import { Button, ButtonCount } from "~/pages/ui/button.tsx";
import {
  Card,
  CardDescription,
  CardFooter,
  CardKindHeader,
  CardMedia,
  CardStatusHeader,
  CardText,
  CardTitle,
  WorkResultReference,
} from "~/pages/ui/card.tsx";
import { formatAboutDuration, formatCreditPrice } from "~/pages/ui/format.ts";
import {
  CheckIcon,
  DownloadIcon,
  iconSize,
  MoreIcon,
  NextIcon,
  ReplyIcon,
  VideoIcon,
} from "~/pages/ui/icons.tsx";
import { MediaFailedGlyph } from "~/pages/ui/media-failed-glyph.tsx";
import { MediaScrimButton } from "~/pages/ui/media/media-scrim-button.tsx";
import { MediaTile } from "~/pages/ui/media/media-tile.tsx";
import { MetaFacts } from "~/pages/ui/meta-facts.tsx";
import { ListRowText, StepList, StepRow } from "~/pages/ui/rows.tsx";
import { ShimmerText } from "~/pages/ui/shimmer-text.tsx";
import { Thumb } from "~/pages/ui/thumb.tsx";
import { VersionPicker } from "~/pages/ui/versions.tsx";
import { demoMedia, doNothing } from "./demo-media.ts";
import { GallerySection } from "./frame.tsx";

/** The frames in which the agent's work stands in a chat. */
export function GalleryWorkCards() {
  // The width classes reach direct children only: each gets w-70, and a child whose data-variant
  // attribute is run gets w-80 instead. Wrapping a card in another element moves the width to the
  // wrapper, and a wrapped run would lose its wider size.
  return (
    <GallerySection
      name="Card shell: result, run, ask, workflow template, agent UI"
      className="items-start gap-6 *:w-70 *:data-[variant=run]:w-80"
    >
      <ResultCard />
      <PlannedRun />
      <WorkingRun />
      <Card surface="plain" padding="none" variant="unfolded">
        <ul className="grid gap-1 text-sm">
          {["Remove background", "Crop hair edge for inspection"].map((line) => (
            <li key={line} className="flex items-center gap-2">
              <CheckIcon aria-hidden size={iconSize.md} />
              {line}
            </li>
          ))}
        </ul>
        <Button variant="soft" size="body" className="self-start">
          <ReplyIcon />
          Reply to this task
        </Button>
      </Card>
      <Ask />
      <Template />
      <WorkResultReference
        thumb={<AppIcon id="kiln" icon="shop" />}
        title="Kiln mug launch kit"
        facts={["Page", "v1"]}
      />
      <WorkResultReference
        thumb={<MediaFailedGlyph kind="video" />}
        title="Zumo intro"
        facts={["Motion", "v2"]}
        working="Updating"
        aria-current
      />
      <WorkResultReference
        body
        thumb={<MediaFailedGlyph kind="video" />}
        title="Sneaker on red"
        facts={["The sneaker on the red set"]}
      />
      <Card variant="result">
        <CardKindHeader
          icon={<VideoIcon />}
          kind="Motion"
          model="Zumo’s motion step"
          badge={<Badge tone="warning">Needs you</Badge>}
          actions={
            <Button variant="bare" size="xs" iconOnly aria-label="More">
              <MoreIcon />
            </Button>
          }
        />
        <CardTitle>Update launch copy</CardTitle>
        <MetaFacts facts={["Doc", "3 lengths", "v1"]} />
      </Card>
    </GallerySection>
  );
}

/**
 * A finished film, with its picture above its words. The length is given twice, as the number 15
 * for the tile and as the text "15 s" among the facts, so a new clip needs both changed.
 */
function ResultCard() {
  // The picker gets a current version but neither a list nor a handler, unlike the one in the
  // Versions section of the work gallery, which gets both.
  return (
    <Card variant="result" pressable>
      <CardMedia>
        <MediaTile
          poster={demoMedia.filmV2}
          video={demoMedia.filmV2Clip}
          seconds={15}
          actions={
            <MediaScrimButton label="Download" onClick={doNothing}>
              <DownloadIcon />
            </MediaScrimButton>
          }
        />
      </CardMedia>
      <CardText>
        <CardTitle version={<VersionPicker current="2" />}>Zumo in 15 seconds</CardTitle>
        <MetaFacts facts={["Motion", "15 s", "720p", "2 notes applied"]} />
      </CardText>
    </Card>
  );
}

/**
 * A run that waits for a go-ahead, so each step is still queued while the header alone carries the
 * state "needs". The numbers 1 to 4 are passed by hand and the header's "4 steps" is plain text:
 * adding a step means changing both.
 */
function PlannedRun() {
  // The same 0.45 goes through formatCreditPrice in the header and on the Pictures step. It is the
  // one step with a price, so the run's total equals it; a price on a second step would have to be
  // added to the header's sum.
  return (
    <Card variant="run">
      <CardStatusHeader
        state="needs"
        title="Zumo in 15 seconds"
        corner="Needs you"
        facts={["Motion piece", "4 steps", formatCreditPrice(0.45), formatAboutDuration(360)]}
      />
      <StepList>
        <StepRow state="queued" n={1} title="Direction" detail="Concept, look and beat sheet" />
        <StepRow
          state="queued"
          n={2}
          title="Pictures"
          detail="3 stills of Zumo’s crew"
          end={formatCreditPrice(0.45)}
        />
        <StepRow state="queued" n={3} title="Draft" detail="Plays in the panel" />
        <StepRow state="queued" n={4} title="MP4" detail="When you press Render" />
      </StepList>
      <CardFooter>
        <MetaFacts facts={["Asks past its $10 budget"]} />
        <Button variant="soft" size="sm">
          Change
        </Button>
        <Button size="sm">Start</Button>
      </CardFooter>
    </Card>
  );
}

/**
 * The same shell midway: two steps done and one working. These rows pass no number, unlike those
 * in PlannedRun, and the end slot holds a picture where a step has one to show.
 */
function WorkingRun() {
  // The working step passes an element as its detail, so the words shimmer, and its thumbnail gets
  // the loading flag in place of a source because there is no picture yet. The header builds its
  // price into a longer phrase, so the formatter's result is set inside a template string.
  return (
    <Card variant="run">
      <CardStatusHeader
        state="working"
        title="Night train fight"
        corner="Working"
        facts={["Scene previz", "5 steps", `${formatCreditPrice(0.63)} for the film`]}
      />
      <StepList>
        <StepRow state="done" title="Beats" detail="4 beats, 5 s" />
        <StepRow
          state="done"
          title="Scene"
          detail="One car, two characters"
          end={<Thumb wide src={demoMedia.train} />}
        />
        <StepRow
          state="working"
          title="Takes"
          detail={<ShimmerText>Flying 3 camera moves</ShimmerText>}
          end={<Thumb wide loading />}
        />
      </StepList>
    </Card>
  );
}

/**
 * A question with two answers. The header stands outside the card, so a grid wrapper holds the two
 * together and, as the section's direct child, takes the width that a card would otherwise get.
 */
function Ask() {
  // The picture has an empty alt text, which makes screen readers pass over it; the line beside it
  // already says what the shot is. The price sits inside the button that spends it, and it is the
  // same 0.63 that WorkingRun names for the film.
  return (
    <div className="grid gap-2">
      <CardStatusHeader title="Zumo" />
      <Card variant="flush" surface="none" padding="none">
        <p className="text-base font-medium">Make the film from this previz?</p>
        <div data-two-line className="flex items-center gap-3 text-sm">
          <img src={demoMedia.flyin} alt="" className="h-13.5 w-24 shrink-0 rounded-lg object-cover" />
          <ListRowText detail="5 s, photoreal, dusk">Shot A, fly in through the window</ListRowText>
        </div>
        <MetaFacts facts={["Kling O3", "720p"]} />
        <CardFooter>
          <Button round variant="soft" size="sm">
            Not now
          </Button>
          <Button round size="sm">
            Make the film <ButtonCount>{formatCreditPrice(0.63)}</ButtonCount>
          </Button>
        </CardFooter>
      </Card>
    </div>
  );
}

/**
 * A card that offers a workflow to start from, with a 4:3 tile.
 */
function Template() {
  // The empty fragment is a value, not undefined, so the tile is handed a tag that draws nothing,
  // which differs from leaving the tag out.
  return (
    <Card variant="template" pressable>
      <CardMedia>
        <MediaTile aspect="4:3" tag={<></>} poster={demoMedia.previz} video={demoMedia.previzClip} />
      </CardMedia>
      <CardTitle>Scene previz</CardTitle>
      <CardDescription>
        A 3D scene and one camera move, flown like a drone DP. Free until film.
      </CardDescription>
      <CardFooter>
        <MetaFacts facts={["Free to start", formatAboutDuration(480), "5 steps"]} />
        <Button variant="soft" size="xs">
          Start
          <NextIcon />
        </Button>
      </CardFooter>
    </Card>
  );
}
