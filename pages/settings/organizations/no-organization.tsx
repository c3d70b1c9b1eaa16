/*
 * Builds the empty state for a person without an organization. A withdrawn invitation or a former
 * organization decides the title and the reason, while the portal flag and the session decide how
 * the sentence ends and which button is offered. In the portal there is no button, only text.
 */
import { useQuery } from "@tanstack/react-query";
import { Link, useRouteContext } from "@tanstack/react-router";
import { sessionQuery } from "~/pages/api/queries.ts";
import { EmptyState } from "~/pages/ui/empty-state.tsx";
import { OrganizationIcon } from "~/pages/ui/icons.tsx";

interface NoOrganizationProps {
  readonly isWithdrawn: boolean;
  readonly former: string | undefined;
  readonly onCreate: () => void;
}

/** What a person without an organization can do. */
export function NoOrganization({ isWithdrawn, former, onCreate }: NoOrganizationProps) {
  const { portal } = useRouteContext({ from: "__root__" });
  const { data: session } = useQuery(sessionQuery);
  // Stays false until the session has loaded, so the button then offers creating, not onboarding.
  const isNew = session?.needsOnboarding ?? false;
  // A withdrawn invitation outranks a former organization, here as in the title; with both
  // present, the removal isn't mentioned.
  const why = !isWithdrawn && former ? "You were removed, or it was deleted. " : "";
  const again = isWithdrawn ? " again" : "";
  const invite = `${why}Ask an organization admin to invite ${session?.user?.email}${again}, or`;
  return (
    <EmptyState
      size="section"
      icon={OrganizationIcon}
      title={
        isWithdrawn
          ? "This invitation is no longer available"
          : former
            ? `You're no longer a member of ${former}`
            : "No organization yet"
      }
      description={
        portal
          ? `${invite} set up your own in Zumo for iPhone or Mac.`
          : `${invite} ${isNew ? "start" : "create"} your own.`
      }
      action={
        portal
          ? undefined
          : isNew
            ? { label: "Start my own", render: <Link to="/onboarding" /> }
            : { label: "Create organization", onClick: onCreate }
      }
    />
  );
}
