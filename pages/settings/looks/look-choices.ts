import { botLooks } from "~/pages/base/look-media.ts";
import { mediaUrl } from "~/pages/platform/media.ts";

/** A look to choose: one that is ready made, or one painted in a colour, which is then its id. */
export interface LookChoice {
  readonly id: string;
  readonly name: string;
  readonly clip?: string;
  readonly image: string;
}

/** The media of a painted look, with a backdrop like the ready-made ones. */
export function customLookMedia(color: string): Pick<LookChoice, "clip" | "image"> {
  const path = `/looks/${color.slice(1)}`;
  return { clip: mediaUrl(`${path}.mp4`), image: mediaUrl(`${path}.png`) };
}

/** Where a choice stands in the row: ready-made looks from 0 on, painted ones on the other side of it. */
export function lookPosition(index: number): number {
  return index < botLooks.length ? index : botLooks.length - 1 - index;
}

/** The choice that many steps on from another, if there is one. */
export function neighbourLook(index: number, steps: number, count: number): number | undefined {
  const position = lookPosition(index) + steps;
  const next = position < 0 ? botLooks.length - 1 - position : position;
  const isThere = position < 0 ? next < count : next < Math.min(botLooks.length, count);
  return isThere ? next : undefined;
}
