/*
 * Shows the card surfaces at rest, then the same card styling put on native buttons through
 * cardVariants. A single index in state decides which button is marked as current.
 */
import { useState } from "react";
import { cardVariants } from "~/pages/ui/card-variants.ts";
import { Card } from "~/pages/ui/card.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { GallerySection } from "./frame.tsx";

/** The bare card, at rest and as a button. */
export function GalleryCards() {
  // Position in the label list: 1 starts with "Current" marked, and pressing "Rest" sets 0. The
  // third button is disabled and gets no clicks, so the index never becomes 2.
  const [current, setCurrent] = useState(1);
  return (
    <>
      <GallerySection name="Card: 16 corners, 16 or 12 padding" className="*:w-60">
        <Card>Card, 16 padding</Card>
        <Card surface="flat">Flat, as in Settings</Card>
        <Card surface="plain" padding="sm">
          Plain, 12 padding
        </Card>
      </GallerySection>
      <GallerySection name="Pressable card">
        {["Rest", "Current", "Disabled"].map((label, index) => (
          <button
            key={label}
            type="button"
            disabled={label === "Disabled"}
            aria-current={index === current}
            onClick={() => setCurrent(index)}
            className={cn(cardVariants({ pressable: true, padding: "sm" }), "w-36")}
          >
            {label}
          </button>
        ))}
      </GallerySection>
    </>
  );
}
