import { botLooks } from "~/pages/base/look-media.ts";

interface LookPictureProps {
  /** Which of the ready-made looks. */
  readonly index: number;
  readonly size: number;
}

/** One of the bots, beside words that tell what it does. */
export function LookPicture({ index, size }: LookPictureProps) {
  return <img src={botLooks[index]!.cutout.image} alt="" width={size} height={size} loading="lazy" />;
}
