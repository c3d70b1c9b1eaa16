/*
 * Tells that a link leads nowhere, without saying whether its place is gone or closed to the
 * person.
 */
import { Link } from "@tanstack/react-router";
import { EmptyState } from "~/pages/ui/empty-state.tsx";

export function LinkUnavailableNotice() {
  return (
    <EmptyState
      title="This link isn’t available"
      description="It may have moved or been deleted, or it’s somewhere you’re not a member of."
      action={{ label: "Back to Chat", render: <Link to="/" search={{}} /> }}
    />
  );
}
