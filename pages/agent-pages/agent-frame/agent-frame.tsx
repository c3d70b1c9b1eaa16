import type { QueryClient } from "@tanstack/react-query";
import { lazy, Suspense } from "react";
import { FrameSpinner } from "./frame-spinner.tsx";
import type { AgentFrameProps } from "./shown-page.ts";

const loadFramedPage = () => import("./framed-page.tsx");
const FramedPage = lazy(() => loadFramedPage().then(({ FramedPage: page }) => ({ default: page })));

/** A page that the agent made: it can do what its kind may do, and reaches nothing else. */
export function AgentFrame(props: AgentFrameProps) {
  return (
    <Suspense fallback={<FrameSpinner place={props.place ?? "inline"} />}>
      <FramedPage {...props} />
    </Suspense>
  );
}

/** Gets what nearly every page needs, for one that is about to show. */
export async function prepareAgentFrame(client: QueryClient): Promise<void> {
  void loadFramedPage();
  const { agentKitQuery, agentStylesheetQuery, kitFontsQuery } = await import("./page-queries.ts");
  void client.prefetchQuery(agentKitQuery("ui"));
  void client.prefetchQuery(agentStylesheetQuery);
  void client.prefetchQuery(kitFontsQuery);
}
