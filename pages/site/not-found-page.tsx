import { Link } from "@tanstack/react-router";
import { EmptyState } from "~/pages/ui/empty-state.tsx";

/** For a public page that this build doesn't have. */
export function SiteNotFoundPage() {
  return (
    <EmptyState
      title="Page not found"
      description="This page has moved, or it never was here."
      action={{ label: "Back to the start", render: <Link to="/" search={{}} /> }}
    />
  );
}
