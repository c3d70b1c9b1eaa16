/*
 * Shows the facts line for several kinds of work, then one work at three widths, then a table of
 * formatter calls beside what they return. The constants are worked out once, when the module
 * loads, and the component only lays them out.
 */
import {
  formatAboutDuration,
  formatCreditPrice,
  formatDimensions,
  formatDuration,
  formatMediaTime,
  formatResolution,
} from "~/pages/ui/format.ts";
import { aspectOf } from "~/pages/ui/media/aspect.ts";
import { MetaFacts, workFacts } from "~/pages/ui/meta-facts.tsx";
import { GallerySection } from "./frame.tsx";

/**
 * Drawn at 300, 210 and 140 pixels, so the same five facts show what happens as room runs out. The
 * version is a string here and a number in the component below, which covers both forms.
 */
const motion = workFacts({
  kind: "motion",
  duration: 15,
  size: "1920×1080",
  version: "2",
  state: "MP4 ready",
});

/**
 * The left text is written by hand and the right one is computed, so a changed argument has to be
 * changed in both. The left text is also the React key and must stay unique.
 */
const formats: readonly (readonly [call: string, text: string])[] = [
  ["price(0.45)", formatCreditPrice(0.45)],
  ["price(0.016)", formatCreditPrice(0.016)],
  ["price(0)", formatCreditPrice(0)],
  ["price([0.25, 1.05])", formatCreditPrice([0.25, 1.05])],
  ["duration(4.5)", formatDuration(4.5)],
  ["duration(15)", formatDuration(15)],
  ["duration(65)", formatDuration(65)],
  ["about(40)", formatAboutDuration(40)],
  ["about([480, 720])", formatAboutDuration([480, 720])],
  ["clock(6.6)", formatMediaTime(6.6)],
  ["dimensions(1920, 1080)", formatDimensions(1920, 1080)],
  ["resolution(1280, 720)", formatResolution(1280, 720)],
  ["aspectOf(1080, 1920)", aspectOf(1080, 1920)],
];

/** The one line of facts about a piece of work, and how its numbers read. */
export function GalleryMetaLine() {
  // In the table, `contents` takes away the box of each wrapping div, so its `dt` and `dd` fall
  // straight into the two columns of the `dl`.
  return (
    <GallerySection
      name="Meta line: kind · length or size · format · version · price"
      className="flex-col items-start"
    >
      <div className="grid w-72 gap-2">
        <MetaFacts facts={workFacts({ kind: "motion", duration: 15, size: "720p", version: 2 })} />
        <MetaFacts facts={["Video", "5 s", "720p", "v1"]} />
        <MetaFacts facts={workFacts({ kind: "image", size: "960×720", format: "JPG" })} />
        <MetaFacts facts={["Previz", "4 parts", formatCreditPrice(1.2)]} />
        <MetaFacts tone="danger" facts={["The model timed out after 90 s. Nothing was charged."]} />
      </div>
      {[300, 210, 140].map((width) => (
        <div key={width} style={{ width }}>
          <MetaFacts facts={motion} />
        </div>
      ))}
      <dl className="grid grid-cols-[max-content_max-content] gap-x-6 gap-y-1 text-xs tabular-nums">
        {formats.map(([call, text]) => (
          <div key={call} className="contents">
            <dt className="font-mono text-fg-tertiary">{call}</dt>
            <dd>{text}</dd>
          </div>
        ))}
      </dl>
    </GallerySection>
  );
}
