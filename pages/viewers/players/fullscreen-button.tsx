import { IconButton } from "~/pages/ui/icon-button.tsx";
import { ExitFullscreenIcon, FullscreenIcon } from "~/pages/ui/icons.tsx";
import { useFullscreenElement } from "~/pages/ui/use-fullscreen-element.ts";

/** Lets an element fill the screen, where the page may do that. */
export function FullscreenButton({ stage }: { readonly stage: HTMLElement | null }) {
  const isFull = useFullscreenElement(stage);
  if (!document.fullscreenEnabled) return null;
  return (
    <IconButton
      label={isFull ? "Exit full screen" : "Full screen"}
      onClick={() => {
        // A refusal leaves everything as it is.
        const change = isFull ? document.exitFullscreen() : stage?.requestFullscreen();
        change?.catch(() => undefined);
      }}
    >
      {isFull ? <ExitFullscreenIcon /> : <FullscreenIcon />}
    </IconButton>
  );
}
