import { Link, useRouteContext } from "@tanstack/react-router";
import { EmptyState } from "~/pages/ui/empty-state.tsx";

/** For an address that leads nowhere, inside the app's own frame. */
export function InAppNotFoundPage() {
  const { portal } = useRouteContext({ from: "__root__" });
  return (
    <EmptyState
      className="min-h-full"
      title="Page not found"
      description="The link may have changed, or there might be a typo in the address."
      action={
        portal
          ? { label: "Back to your account", render: <Link to="/settings" /> }
          : { label: "Back to Chat", render: <Link to="/" search={{}} /> }
      }
    />
  );
}
