/*
 * Draws the whole gallery twice, once for each colour scheme: side by side from the `md` width up,
 * stacked below it. The columns are separate instances, so a choice made in one isn't carried to
 * the other.
 */
import { type ColorScheme, ColorSchemeContext } from "~/pages/base/theme.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { GalleryButtons } from "./buttons.tsx";
import { GalleryControls } from "./controls.tsx";
import { GalleryMarks } from "./marks.tsx";
import { GalleryOverlays } from "./overlays.tsx";
import { GalleryRegions } from "./regions.tsx";
import { GalleryStates } from "./states.tsx";
import { GalleryTokens } from "./tokens.tsx";
import { GalleryUnplaced } from "./unplaced.tsx";
import { GalleryWork } from "./work.tsx";

/** Every token and control, in light beside dark. */
export function DevGalleryPage() {
  return (
    <main className="grid min-h-svh md:grid-cols-2">
      <GalleryColumn scheme="light" />
      <GalleryColumn scheme="dark" />
    </main>
  );
}

/**
 * The scheme is given twice on purpose: the context tells components that read it in code, and the
 * class tells the CSS. `min-w-0` keeps wide contents from stretching the column past its half.
 */
function GalleryColumn({ scheme }: { readonly scheme: ColorScheme }) {
  return (
    <ColorSchemeContext value={scheme}>
      <div
        className={cn(
          "flex min-w-0 flex-col gap-8 bg-canvas p-8 text-fg",
          scheme === "light" ? "scheme-light" : "scheme-dark",
        )}
      >
        <GalleryTokens />
        <GalleryButtons />
        <GalleryWork />
        <GalleryControls />
        <GalleryMarks />
        <GalleryStates />
        <GalleryRegions />
        <GalleryOverlays />
        <GalleryUnplaced />
      </div>
    </ColorSchemeContext>
  );
}
