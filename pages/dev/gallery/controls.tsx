/*
 * Shows form controls and small labels grouped by height, so that different controls of one size
 * can be compared in a row. Samples whose value is needed elsewhere or is driven from outside keep
 * it in state in GalleryControls or TabsSection; the others start from a default value and look
 * after themselves. The tabs, list rows and chips have their own components below, and the cards
 * come from a neighbouring module, all placed at the end of the same column.
 */
import { type CSSProperties, useState } from "react";
import { Badge } from "~/pages/ui/badge.tsx";
import { Button } from "~/pages/ui/button.tsx";
import { Chip, chipVariants } from "~/pages/ui/chip.tsx";
import { ChatIcon, ChevronDownIcon, ComputerIcon, FolderIcon, iconSize } from "~/pages/ui/icons.tsx";
import { Input } from "~/pages/ui/input.tsx";
import { RollingNumber } from "~/pages/ui/rolling-number.tsx";
import { listRowVariants } from "~/pages/ui/rows.tsx";
import { PreviewSourceToggle, SegmentedControl } from "~/pages/ui/segmented.tsx";
import { Select } from "~/pages/ui/select.tsx";
import { Slider } from "~/pages/ui/slider.tsx";
import { Switch } from "~/pages/ui/switch.tsx";
import { Tabs } from "~/pages/ui/tabs.tsx";
import { Textarea } from "~/pages/ui/textarea.tsx";
import { GalleryCards } from "./cards.tsx";
import { GallerySection } from "./frame.tsx";

/**
 * Shared by the md and sm Select. Both start from defaultValue "editor", which has to stay one of
 * these values. Neither is tied to state here, so a choice in one does not change the other.
 */
const roles = [
  { value: "viewer", label: "Viewer" },
  { value: "editor", label: "Editor" },
];

/**
 * The label is what a segment shows and the value is the text that RollingNumber displays.
 * Pressing "2×" sets price to "$260", and the number beside it goes from "$130" to that. The
 * values are ready-made strings, currency sign and comma included, so nothing here formats them.
 */
const prices = [
  { value: "$130", label: "1×" },
  { value: "$260", label: "2×" },
  { value: "$1,199", label: "Yearly" },
];

/**
 * Each controlled sample is a pair of value and setter from the state below. Dropping the setter
 * would leave that control stuck on its first value, since the value prop would not change.
 */
export function GalleryControls() {
  // Must equal one of the item values given to the control, "members" or "invitations". The counts
  // in the labels are plain text and do not follow it.
  const [people, setPeople] = useState("members");
  // Either "insert" or "overlay". It is separate from people, so the two segmented controls move
  // independently.
  const [addAs, setAddAs] = useState("insert");
  // A boolean rather than an item value, because PreviewSourceToggle takes its choice as source
  // and reports it through onSource.
  const [isSource, setSource] = useState(false);
  // Lies within the 0 to 1 range passed to the Volume slider, which moves in steps of 0.01. The
  // disabled slider beside it is given no range and takes 30 as its default, so the two are not on
  // the same scale.
  const [volume, setVolume] = useState(0.6);
  // Read by both the pill control and RollingNumber, which is what keeps them in step. The start
  // value has to match an entry in prices for a segment to be selected at first.
  const [price, setPrice] = useState("$130");
  // The style object around the sliders is cast because React's CSSProperties has no key for a
  // custom property such as --slider-surface. Set on the wrapper, the property is inherited by
  // both sliders.
  return (
    <>
      <GallerySection name="md 36, the default, in one row">
        <Button variant="secondary">Button</Button>
        <Input placeholder="Input" className="w-32" />
        <Select aria-label="Role" items={roles} defaultValue="editor" className="w-32" />
        <SegmentedControl
          aria-label="People list"
          value={people}
          onValueChange={setPeople}
          items={[
            { value: "members", label: "Members 4" },
            { value: "invitations", label: "Invitations 1" },
          ]}
        />
      </GallerySection>
      <GallerySection name="sm 32, for headers and dense toolbars">
        <Button variant="secondary" size="sm">
          Small
        </Button>
        <Input size="sm" placeholder="Input small" className="w-32" />
        <Select size="sm" aria-label="Role" items={roles} defaultValue="editor" className="w-32" />
        <SegmentedControl
          size="sm"
          aria-label="Add as"
          value={addAs}
          onValueChange={setAddAs}
          items={[
            { value: "insert", label: "Insert" },
            { value: "overlay", label: "Overlay" },
          ]}
        />
        <PreviewSourceToggle source={isSource} onSource={setSource} />
      </GallerySection>
      <GallerySection name="Pill, and RollingNumber, a price that rolls as it changes">
        <SegmentedControl
          size="sm"
          pill
          aria-label="Price"
          value={price}
          onValueChange={setPrice}
          items={prices}
        />
        <span className="text-2xl font-medium">
          <RollingNumber value={price} />
        </span>
      </GallerySection>
      <GallerySection name="lg 44, for hero actions">
        <Button variant="secondary" size="lg">
          Large
        </Button>
        <Input size="lg" placeholder="Input large" className="w-48" />
      </GallerySection>
      <GallerySection name="Chip 28, in rows and cards">
        <Button variant="secondary" size="xs">
          Extra small
        </Button>
        <Select
          size="chip"
          aria-label="Version"
          defaultValue="v2"
          items={[
            { value: "v1", label: "v1" },
            { value: "v2", label: "v2" },
          ]}
        />
        <Chip>v2</Chip>
      </GallerySection>
      <GallerySection name="Input" className="*:w-48">
        <Input placeholder="Default" />
        <Input aria-label="Invalid" defaultValue="Invalid" aria-invalid />
        <Input aria-label="Disabled" defaultValue="Disabled" disabled />
        <Input variant="search" size="sm" placeholder="Search sm" defaultValue="clip" />
        <Input variant="search" placeholder="Search md" />
        <Input variant="search" size="lg" placeholder="Search lg" />
      </GallerySection>
      <GallerySection name="Textarea" className="items-start *:w-60">
        <Textarea placeholder="Instructions" />
        <Textarea aria-label="Disabled" defaultValue="Disabled" disabled />
        <Textarea nested placeholder="Nested, as in a small popover" />
      </GallerySection>
      <GallerySection name="Switch">
        {(["sm", "md"] as const).map((size) => (
          <div key={size} className="flex items-center gap-3">
            <span className="text-meta">{size}</span>
            <Switch size={size} aria-label="Off" />
            <Switch size={size} aria-label="On" defaultChecked />
            <Switch size={size} aria-label="Disabled" disabled />
          </div>
        ))}
      </GallerySection>
      <GallerySection name="Slider">
        <div className="flex gap-3" style={{ "--slider-surface": "var(--ui-canvas)" } as CSSProperties}>
          <Slider label="Volume" min={0} max={1} step={0.01} value={volume} onValueChange={setVolume} />
          <Slider label="Disabled" defaultValue={30} disabled />
        </div>
      </GallerySection>
      <TabsSection />
      <ListRowSection />
      <GalleryCards />
      <ChipSections />
    </>
  );
}

/**
 * Shows one tab row for the default look and one each for line, pill and icon. There are no
 * panels, so choosing a tab changes only the row itself. The icon tabs carry an aria-label because
 * they hold no text that could name them.
 */
function TabsSection() {
  // Drives the first row only; the other three start from their own defaultValue. It has to name
  // an existing tab, and "skills" cannot be chosen by pressing since that tab is disabled.
  const [section, setSection] = useState("instructions");
  return (
    <GallerySection name="Tabs" className="flex-col items-start gap-4">
      <Tabs.Root value={section} onValueChange={setSection}>
        <Tabs.List aria-label="Sections">
          <Tabs.Tab value="instructions">Instructions</Tabs.Tab>
          <Tabs.Tab value="memory">Memory</Tabs.Tab>
          <Tabs.Tab value="skills" disabled>
            Skills
          </Tabs.Tab>
        </Tabs.List>
      </Tabs.Root>
      <Tabs.Root defaultValue="details">
        <Tabs.List variant="line" aria-label="Pages">
          <Tabs.Tab value="details">Details</Tabs.Tab>
          <Tabs.Tab value="contents">Contents</Tabs.Tab>
        </Tabs.List>
      </Tabs.Root>
      <Tabs.Root defaultValue="for-you">
        <Tabs.List variant="pill" aria-label="Categories">
          <Tabs.Tab value="for-you">For you</Tabs.Tab>
          <Tabs.Tab value="images">Images</Tabs.Tab>
          <Tabs.Tab value="video">Video</Tabs.Tab>
        </Tabs.List>
      </Tabs.Root>
      <Tabs.Root defaultValue="chat">
        <Tabs.List variant="icon" aria-label="Side panel">
          <Tabs.Tab value="chat" aria-label="Chat">
            <ChatIcon />
          </Tabs.Tab>
          <Tabs.Tab value="files" aria-label="Files">
            <FolderIcon />
          </Tabs.Tab>
          <Tabs.Tab value="computer" aria-label="Computer">
            <ComputerIcon />
          </Tabs.Tab>
        </Tabs.List>
      </Tabs.Root>
    </GallerySection>
  );
}

/**
 * Puts the row styling on plain buttons as a class string, with no row component between. Current
 * and selected are fixed attributes, aria-current and data-selected, and the buttons have no click
 * handler, so these samples keep their state however often they are pressed. Calling
 * listRowVariants without arguments gives the default size.
 */
function ListRowSection() {
  return (
    <GallerySection name="List row: compact 28, default 32, large 44">
      <div className="grid w-60 gap-px">
        <button type="button" className={listRowVariants({ size: "compact" })}>
          Compact
        </button>
        <button type="button" aria-current="page" className={listRowVariants({ size: "compact" })}>
          Compact, current
        </button>
        <button type="button" className={listRowVariants()}>
          <FolderIcon size={iconSize.md} />
          Default
        </button>
        <button type="button" data-selected className={listRowVariants()}>
          Default, selected
        </button>
        <button type="button" className={listRowVariants({ size: "large" })}>
          Large
        </button>
      </div>
    </GallerySection>
  );
}

/**
 * Each tone is at once the key, the tone prop and the text of its badge, so a new entry shows up
 * labelled without further changes, and a repeated one would clash as a key.
 */
const badgeTones = [
  "neutral",
  "accent",
  "success",
  "warning",
  "danger",
  "premium",
  "outline",
  "solid",
] as const;

/**
 * Uses Chip where the sample is a mere label and chipVariants on a native button where it can be
 * pressed, which keeps focus and keyboard behaviour native. The pressed sample has a fixed
 * aria-pressed and no handler. The on-media chip sits on a filled box, so that it is seen against
 * something other than the page.
 */
function ChipSections() {
  return (
    <>
      <GallerySection name="Chip">
        <Chip>v2</Chip>
        <Chip variant="outline">3D</Chip>
        <button type="button" className={chipVariants({ pressable: true })}>
          v3 · draft
          <ChevronDownIcon />
        </button>
        <button type="button" aria-pressed className={chipVariants({ pressable: true })}>
          Pressed
        </button>
        <span className="flex rounded-lg bg-fg-tertiary p-3">
          <Chip variant="on-media">1920 × 1080</Chip>
        </span>
      </GallerySection>
      <GallerySection name="Badge: 20 tall, one per card">
        {badgeTones.map((tone) => (
          <Badge key={tone} tone={tone}>
            {tone}
          </Badge>
        ))}
      </GallerySection>
      <GallerySection name="Badge lg: 28 tall, beside a title">
        <Badge tone="accent" size="lg">
          Most popular
        </Badge>
      </GallerySection>
    </>
  );
}
