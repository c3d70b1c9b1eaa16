import type { QueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import { loadedLater } from "~/pages/ui/loaded-later.tsx";
import { FrameSpinner } from "./frame-spinner.tsx";
import { LoadFailure } from "./load-failure.tsx";
import type { AgentFrameProps } from "./shown-page.ts";

const loadFramedPage = () => import("./framed-page.tsx");
const FramedPage = loadedLater(() =>
  loadFramedPage().then(
    ({ FramedPage: page }) => page,
    () => UnloadedPage,
  ),
);

/** A page that the agent made: it can do what its kind may do, and reaches nothing else. */
export function AgentFrame(props: AgentFrameProps) {
  return <FramedPage {...props} meanwhile={<FrameSpinner place={props.place ?? "inline"} />} />;
}

/** The app itself lacks what it takes to show a page. */
function UnloadedPage({ shown, place, framed = false, onLoaded }: AgentFrameProps) {
  useEffect(() => onLoaded?.(), [onLoaded]);
  return (
    <LoadFailure
      text="This page couldn’t be opened. Reload to try again."
      page={place === "panel"}
      framed={framed}
      fallback={shown.kind === "question" && shown.open?.fallback}
    />
  );
}

/** Gets what nearly every page needs, for one that is about to show. */
export async function prepareAgentFrame(client: QueryClient): Promise<void> {
  // Whoever shows a page then says what is missing.
  loadFramedPage().catch(() => {});
  const { agentKitQuery, agentStylesheetQuery, kitFontsQuery } = await import("./page-queries.ts");
  void client.prefetchQuery(agentKitQuery("ui"));
  void client.prefetchQuery(agentStylesheetQuery);
  void client.prefetchQuery(kitFontsQuery);
}
