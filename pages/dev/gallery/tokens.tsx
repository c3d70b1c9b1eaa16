/*
 * Lays out the design tokens: colours, type, corners, heights, shadows, space, icons and motion.
 * Most sections walk a table from the top of the module and draw one sample for each entry. Tokens
 * arrive in two ways: as class names, written out whole because Tailwind looks for complete names
 * in the source, or as CSS variables, whose names can be put together at run time. Only the motion
 * section holds state.
 */
import { type CSSProperties, useState } from "react";
import { Button } from "~/pages/ui/button.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import * as icons from "~/pages/ui/icons.tsx";
import { GallerySection } from "./frame.tsx";

/**
 * Each list is split on single spaces, and a name such as "card" becomes `var(--ui-card)`. A
 * double space would add an empty token, and a name with no variable behind it gives a swatch
 * without colour and no error. Names are also keys, so none may come twice in a group.
 */
const colorGroups: readonly (readonly [name: string, tokens: string])[] = [
  [
    "Surfaces",
    "stage sidebar canvas panel card raised control overlay dialog inverse white on-white tooltip scrim scrim-strong",
  ],
  [
    "Fills, states and lines",
    "field group fill fill-strong state-hover state-press state-selected line-subtle line line-strong",
  ],
  ["Text", "fg fg-secondary fg-tertiary fg-disabled fg-inverse"],
  [
    "Accent and status",
    "accent accent-tint accent-fg danger danger-tint danger-fg success success-tint success-fg warning warning-tint warning-fg premium premium-tint premium-fg",
  ],
  [
    "Media",
    "checker-a checker-b media-scrim on-media media-guide media-guide-edge paper paper-black paper-check shadow-drop tone-0 tone-1 tone-2 tone-3 tone-4 on-tone",
  ],
];

/**
 * The label is the class without its first five characters: "text-accent-fg" reads "accent-fg".
 * The inks for media and inverse surfaces aren't listed, because they are drawn apart, each on the
 * background it is meant for.
 */
const inks = [
  "text-fg",
  "text-fg-secondary",
  "text-fg-tertiary",
  "text-accent-fg",
  "text-danger-fg",
  "text-warning-fg",
  "text-success-fg",
];

/**
 * The figures are size and line height, written by hand and not measured, so they have to be
 * changed along with the styles.
 */
const typeScale = [
  ["text-2xl", "2xl 24/32"],
  ["text-xl", "xl 20/28"],
  ["text-base", "base 15/21"],
  ["text-sm", "sm 14/20, the default"],
  ["text-xs", "xs 12/16"],
] as const;

/**
 * As in the scale above, with the font weight as the last figure. `text-sm` is in both tables,
 * which is fine as each is drawn as its own list of keys.
 */
const typeRoles = [
  ["text-hero", "Hero 32/40 · 600"],
  ["text-page-title", "Page title 24/32 · 600"],
  ["text-section", "Section 16/24 · 600"],
  ["text-row-title", "Row title 14/20 · 500"],
  ["text-sm", "Body 14/20 · 400"],
  ["text-meta", "Meta 12/16 · 400"],
  ["text-group-label", "Group label 12/16 · 500"],
] as const;

const radii = [
  ["rounded-sm", "sm 4"],
  ["rounded-lg", "lg 8"],
  ["rounded-xl", "xl 12"],
  ["rounded-2xl", "2xl 16"],
  ["rounded-3xl", "3xl 24"],
  ["rounded-full", "full"],
] as const;

/**
 * The figure in a label is the class number times four: `h-7` is 28 and `h-11` is 44.
 */
const heights = [
  ["h-7", "xs 28"],
  ["h-8", "sm 32"],
  ["h-9", "md 36"],
  ["h-11", "lg 44"],
] as const;

const shadows = [
  "shadow-ui-card",
  "shadow-ui-raised",
  "shadow-ui-overlay",
  "shadow-ui-dialog",
  "shadow-ui-float",
  "shadow-ui-edge",
  "shadow-ui-media-edge",
  "shadow-ui-on-media",
  "shadow-ui-selected",
];

/**
 * Multiples of the `--spacing` variable. A bar gets its width from that variable, while the figure
 * under it is worked out in code.
 */
const spacingSteps = [0.5, 1, 1.5, 2, 3, 4, 5, 6, 8, 10, 12, 16];
/**
 * Used for the figures alone: step 1.5 reads 6 and step 16 reads 64. If `--spacing` is no longer
 * 4px, the bars follow by themselves but this has to be changed by hand.
 */
const spacingUnitPx = 4;

/**
 * Read as `var(--row-height)` and so on, without the `ui-` that the colours have. A name that
 * isn't defined leaves its bar with no width.
 */
const namedSizes = [
  "gutter-page",
  "gutter-thread",
  "gutter-panel",
  "header-height",
  "row-height",
  "card-pad",
  "control-h",
  "chip-h",
  "badge-h",
];

export function GalleryTokens() {
  return (
    <>
      {colorGroups.map(([name, tokens]) => (
        <GallerySection key={name} name={name} className="items-start">
          {tokens.split(" ").map((token) => (
            <div key={token} className="w-24">
              <div className="h-10 rounded-lg shadow-ui-edge" style={{ background: `var(--ui-${token})` }} />
              <p className="mt-1 text-meta">{token}</p>
            </div>
          ))}
        </GallerySection>
      ))}
      <GallerySection name="Text on its surface">
        {inks.map((ink) => (
          <span key={ink} className={cn("text-sm font-medium", ink)}>
            {ink.slice("text-".length)}
          </span>
        ))}
        <span className="rounded-lg bg-media-scrim px-2 py-1 text-sm text-on-media">on-media</span>
        <span className="rounded-lg bg-inverse px-2 py-1 text-sm text-fg-inverse">fg-inverse</span>
      </GallerySection>
      <GallerySection name="Type scale" className="flex-col items-start">
        {typeScale.map(([size, text]) => (
          <p key={size} className={size}>
            {text}
          </p>
        ))}
      </GallerySection>
      <GallerySection name="Type roles" className="flex-col items-start">
        {typeRoles.map(([role, text]) => (
          <p key={role} className={role}>
            {text}
          </p>
        ))}
      </GallerySection>
      <GallerySection name="Radius">
        {radii.map(([radius, label]) => (
          <div key={radius}>
            <div className={cn("size-12 bg-fill shadow-ui-edge", radius)} />
            <p className="mt-1 text-meta">{label}</p>
          </div>
        ))}
      </GallerySection>
      <GallerySection name="Control heights">
        {heights.map(([height, label]) => (
          <div
            key={height}
            className={cn("flex items-center rounded-lg bg-fill px-3 text-meta shadow-ui-edge", height)}
          >
            {label}
          </div>
        ))}
      </GallerySection>
      <GallerySection name="Elevation" className="gap-6">
        {shadows.map((shadow) => (
          <div key={shadow} className={cn("flex size-20 items-end rounded-xl bg-card p-2 text-meta", shadow)}>
            {shadow.slice("shadow-".length)}
          </div>
        ))}
      </GallerySection>
      <SpaceSection />
      <IconsSection />
      <MotionSection />
    </>
  );
}

function SpaceSection() {
  return (
    <GallerySection name="Space" className="items-end">
      {spacingSteps.map((step) => (
        <div key={step}>
          <div
            className="h-2 bg-accent"
            style={{ width: `calc(var(--spacing) * ${step})` } satisfies CSSProperties}
          />
          <p className="mt-1 text-meta tabular-nums">{step * spacingUnitPx}</p>
        </div>
      ))}
      <div className="grid w-full gap-2">
        {namedSizes.map((name) => (
          <div key={name} className="flex items-center gap-3">
            <div className="h-2 bg-line-strong" style={{ width: `var(--${name})` }} />
            <p className="text-meta">{name}</p>
          </div>
        ))}
      </div>
    </GallerySection>
  );
}

/**
 * `iconSize` is taken out because it is a table of sizes and not a component. Everything else that
 * the icons module exports is drawn as an icon, so another export of a different kind would have
 * to be taken out here too.
 */
const { iconSize, ...iconsByName } = icons;
/**
 * `Object.keys` is typed as plain strings, so the cast brings back the names that can index
 * `iconsByName`. Sorted once, when the module loads.
 */
const iconNames = (Object.keys(iconsByName) as (keyof typeof iconsByName)[]).toSorted();

function IconsSection() {
  // The last row draws the folder once for each entry of `iconSize`, aligned at the bottom to
  // compare the sizes.
  return (
    <GallerySection name="Icons">
      {iconNames.map((name) => {
        // The capital letter matters: JSX takes a lowercase tag for an HTML element.
        const Icon = iconsByName[name];
        // The label drops "Icon" from the end alone, so "AddIcon" reads "Add". The title keeps the
        // full name for labels that are cut off.
        return (
          <div key={name} title={name} className="flex w-20 flex-col items-center gap-1.5">
            <Icon size={iconSize.md} />
            <p className="w-full truncate text-center text-meta">{name.replace(/Icon$/, "")}</p>
          </div>
        );
      })}
      <div className="flex w-full items-end gap-3">
        {Object.entries(iconSize).map(([name, size]) => (
          <icons.FolderIcon key={name} size={size} />
        ))}
      </div>
    </GallerySection>
  );
}

function MotionSection() {
  // Used as the key of the animated box. When it goes from 0 to 1, React removes the old element
  // and mounts a new one, which starts the CSS animation again; a change of text or class name
  // would not.
  const [replays, setReplays] = useState(0);
  return (
    <GallerySection name="Motion">
      <Button variant="secondary" onClick={() => setReplays((count) => count + 1)}>
        Replay enter
      </Button>
      <div key={replays} className="animate-enter rounded-lg bg-fill px-3 py-2 text-sm">
        Entered
      </div>
    </GallerySection>
  );
}
