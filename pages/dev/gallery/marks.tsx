/*
 * Shows the small marks that tell of status, selection and waiting: coloured dots, a count, an
 * avatar, skeletons, spinners and loaders. The status dots are generated from a list of pairs, and
 * the rest is written out with fixed props. Nothing here holds state.
 */
import { Avatar } from "~/pages/ui/avatar.tsx";
import { Button, Spinner } from "~/pages/ui/button.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { TriadLoader } from "~/pages/ui/progress.tsx";
import { Skeleton, SkeletonRows, SkeletonShape, SkeletonText } from "~/pages/ui/skeleton.tsx";
import { GallerySection } from "./frame.tsx";

/**
 * Each pair is a name, used as key and label, and the background class of its dot. The class is
 * written in full because Tailwind finds classes by scanning the source text; one pieced together
 * from the name at run time could end up without a style.
 */
const statuses = [
  ["success", "bg-success"],
  ["warning", "bg-warning"],
  ["danger", "bg-danger"],
] as const;

/** The small marks of status and of waiting. */
export function GalleryMarks() {
  // Loaders get a label where they stand alone and none where the text beside them already says
  // what is going on.
  return (
    <>
      <GallerySection name="Status and selection">
        {statuses.map(([name, color]) => (
          <span key={name} className="flex items-center gap-1.5 text-meta">
            <span className={cn("size-2 rounded-full", color)} />
            {name}
          </span>
        ))}
        <span className="rounded-sm border border-accent bg-accent-tint px-2 py-1 text-sm">Marquee</span>
        <span className="grid h-6 min-w-6 place-items-center rounded-full bg-accent px-1.5 text-sm font-medium text-white tabular-nums">
          3
        </span>
      </GallerySection>
      <GallerySection name="Avatar">
        <Avatar name="Zumo" />
      </GallerySection>
      <GallerySection name="Skeleton" className="items-start gap-6">
        <Skeleton label="Loading" className="w-60">
          <SkeletonRows count={3} />
        </Skeleton>
        <Skeleton label="Loading" className="w-60">
          <SkeletonText lines={4} />
        </Skeleton>
        <Skeleton label="Loading" className="w-40">
          <SkeletonShape shape="block" className="aspect-video" />
        </Skeleton>
      </GallerySection>
      <GallerySection name="Spinner">
        <Spinner size="sm" />
        <Spinner />
        <Spinner size="lg" label="Loading" />
        <Spinner className="text-fg-secondary" />
      </GallerySection>
      <GallerySection name="TriadLoader">
        <TriadLoader label="Loading" />
        <span className="flex items-center gap-2 text-base">
          <TriadLoader />
          Generating your image
        </span>
        <Button variant="inverse" size="sm">
          <TriadLoader />
          Generating
        </Button>
      </GallerySection>
    </>
  );
}
