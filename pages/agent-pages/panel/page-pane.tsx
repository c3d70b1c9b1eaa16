import type { ComponentProps } from "react";
import { isMotionPiecePath } from "~/pages/base/piece-paths.ts";
import { MotionPane } from "../motion/motion-pane.tsx";
import { AgentPagePane } from "./agent-page-pane.tsx";

type PagePaneProps = ComponentProps<typeof MotionPane> & ComponentProps<typeof AgentPagePane>;

/** A page beside the chat. One that moves is watched, and changed by notes. */
export function PagePane({ onBack, ...props }: PagePaneProps) {
  return isMotionPiecePath(props.page.path) ? (
    <MotionPane {...props} />
  ) : (
    <AgentPagePane {...props} onBack={onBack} />
  );
}
