import { Spinner } from "~/pages/ui/button.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { agentPageLimits } from "../protocol/limits.ts";
import type { FramePlace } from "../protocol/messages.ts";

/** Keeps the room of a page that is on its way. */
export function FrameSpinner({ place }: { readonly place: FramePlace }) {
  return (
    <div
      className={cn("grid place-items-center text-fg-tertiary", place === "panel" && "h-full")}
      style={{ minHeight: agentPageLimits.minHeight }}
    >
      <Spinner label="Opening this page" />
    </div>
  );
}
