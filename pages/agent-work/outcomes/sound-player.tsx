import type { ComponentProps, ReactNode, RefObject } from "react";
import { useSteadyAddress } from "~/pages/repositories/use-steady-address.ts";
import { useIsNear } from "~/pages/ui/hooks.ts";
import { MediaPlayer } from "~/pages/viewers/players/media-player.tsx";
import type { useOutputFile } from "./use-output-file.ts";

interface SoundPlayerProps extends Pick<ComponentProps<typeof MediaPlayer>, "sound" | "action"> {
  readonly file: NonNullable<ReturnType<typeof useOutputFile>["file"]>;
  /** Where it stands in the chat. */
  readonly place: RefObject<HTMLElement | null>;
  /** Stands in place of a sound that can't be played. */
  readonly instead: ReactNode;
}

/** Plays a sound in a chat. While it is out of view, nobody looks for bytes that got lost. */
export function SoundPlayer({ file, place, instead, ...player }: SoundPlayerProps) {
  const { contentId, url, renew } = file;
  const isInView = useIsNear(place);
  const { src, isBroken, onError } = useSteadyAddress({ item: contentId, url, renew, isInView });
  return src && !isBroken ? <MediaPlayer src={src} onError={onError} {...player} /> : instead;
}
