import { lazy, Suspense } from "react";
import { FrameSpinner } from "./frame-spinner.tsx";
import type { AgentFrameProps } from "./shown-page.ts";

const FramedPage = lazy(() =>
  import("./framed-page.tsx").then(({ FramedPage: page }) => ({ default: page })),
);

/** A page that the agent made: it can do what its kind may do, and reaches nothing else. */
export function AgentFrame(props: AgentFrameProps) {
  return (
    <Suspense fallback={<FrameSpinner place={props.place ?? "inline"} />}>
      <FramedPage {...props} />
    </Suspense>
  );
}
