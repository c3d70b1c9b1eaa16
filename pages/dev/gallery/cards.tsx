import { useState } from "react";
import { Button } from "~/pages/ui/button.tsx";
import {
  Card,
  CardDescription,
  CardFooter,
  CardKindHeader,
  CardMedia,
  CardStatusHeader,
  cardVariants,
} from "~/pages/ui/card.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { ImageFileIcon } from "~/pages/ui/icons.tsx";
import { SkeletonShape } from "~/pages/ui/skeleton.tsx";
import { GallerySection } from "./frame.tsx";

/** Cards, and the pieces that they are put together from. */
export function GalleryCards() {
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
      <GallerySection name="Card with its pieces" className="items-start *:w-72">
        <Card>
          <CardMedia>
            <SkeletonShape shape="block" className="aspect-video" />
          </CardMedia>
          <CardKindHeader icon={<ImageFileIcon />} kind="Image" model="Default model" />
          <CardDescription>What it shows, in a sentence.</CardDescription>
          <CardFooter>
            <Button size="sm">Open</Button>
          </CardFooter>
        </Card>
        <Card>
          <CardStatusHeader state="done" title="A task" corner="Done" facts={["4 steps", "2 min"]} />
        </Card>
      </GallerySection>
    </>
  );
}
