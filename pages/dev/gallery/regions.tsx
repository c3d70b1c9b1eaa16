/*
 * Shows a box that scrolls and an accordion, with no state kept here.
 */
import { Accordion } from "@base-ui/react/accordion";
import { GallerySection } from "./frame.tsx";

/**
 * Twelve lines at the 20px line height of `text-sm` need 240px, more than the 112px of the `h-28`
 * box, so there is something to scroll.
 */
const lines = Array.from({ length: 12 }, (_, index) => `Line ${index + 1}`);

/** Regions that scroll or open. */
export function GalleryRegions() {
  // "open" in `defaultValue` matches the first item's value, so that one starts open and the other
  // closed; from then on the accordion keeps track itself.
  return (
    <>
      <GallerySection name="Scroll">
        <section
          // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- it scrolls, so the keyboard must reach it
          tabIndex={0}
          className="h-28 w-full overflow-y-auto rounded-lg p-3 text-sm shadow-ui-edge"
        >
          {lines.map((line) => (
            <p key={line}>{line}</p>
          ))}
        </section>
      </GallerySection>
      <GallerySection name="Accordion">
        <Accordion.Root defaultValue={["open"]} className="w-full">
          {["open", "closed"].map((value) => (
            <Accordion.Item key={value} value={value} className="border-t border-line py-3">
              <Accordion.Header>
                <Accordion.Trigger className="w-full text-start">{value}</Accordion.Trigger>
              </Accordion.Header>
              <Accordion.Panel role="group" className="text-fg-secondary">
                Panel
              </Accordion.Panel>
            </Accordion.Item>
          ))}
        </Accordion.Root>
      </GallerySection>
    </>
  );
}
