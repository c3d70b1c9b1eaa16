import { type CSSProperties, useState } from "react";
import { Button } from "~/pages/ui/button.tsx";
import { Input } from "~/pages/ui/input.tsx";
import { PreviewSourceToggle, SegmentedControl } from "~/pages/ui/segmented.tsx";
import { Select } from "~/pages/ui/select.tsx";
import { Slider } from "~/pages/ui/slider.tsx";
import { Switch } from "~/pages/ui/switch.tsx";
import { Textarea } from "~/pages/ui/textarea.tsx";
import { GallerySection } from "./frame.tsx";

const roles = [
  { value: "viewer", label: "Viewer" },
  { value: "editor", label: "Editor" },
];

const prices = [
  { value: "$130", label: "1×" },
  { value: "$260", label: "2×" },
  { value: "$1,199", label: "Yearly" },
];

export function GalleryControls() {
  const [people, setPeople] = useState("members");
  const [addAs, setAddAs] = useState("insert");
  const [isSource, setSource] = useState(false);
  const [volume, setVolume] = useState(0.6);
  const [price, setPrice] = useState("$130");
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
    </>
  );
}
