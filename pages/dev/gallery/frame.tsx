import type { ReactNode } from "react";
import { cn } from "~/pages/ui/class-names.ts";

interface SectionProps {
  readonly name: string;
  readonly className?: string;
  readonly children: ReactNode;
}

/** One named part of a column: its name over a row of samples that wraps. */
export function GallerySection({ name, className, children }: SectionProps) {
  return (
    <section className="min-w-0">
      <h2 className="mb-3 text-group-label">{name}</h2>
      <div className={cn("flex flex-wrap items-center gap-3", className)}>{children}</div>
    </section>
  );
}

interface CaptionProps {
  readonly caption: string;
  readonly width?: number;
  readonly children: ReactNode;
}

/** A sample with its name above it. */
export function GalleryCaption({ caption, width = 256, children }: CaptionProps) {
  return (
    <div className="grid gap-1.5" style={{ width }}>
      <span className="text-group-label">{caption}</span>
      {children}
    </div>
  );
}
