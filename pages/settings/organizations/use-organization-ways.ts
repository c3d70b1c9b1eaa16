/*
 * Offers three ways out of the chooser: opening a workspace, opening an organization's settings
 * and joining by invitation. Each notes the pressed id, then does its work on the service and
 * enters the app only afterwards. All run through the same `leaving`, so they share one pending
 * flag, one error and one question.
 */
import { useState } from "react";
import type { PendingInvitation } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { organizationClient } from "~/pages/api/clients/organization.ts";
import { workspaceClient } from "~/pages/api/clients/workspace.ts";
import { useEntrance } from "~/pages/base/use-entrance.ts";
import { useSwitching } from "~/pages/base/use-switching.ts";
import { toOtherOrganization, useLeaving } from "~/pages/ui/use-leaving.tsx";

interface Options {
  /** Only who comes from inside the app starts anew in the other organization, without what isn't saved. */
  readonly fromInside: boolean;
  readonly activeWorkspaceId: string | undefined;
  readonly accept: (invitation: PendingInvitation) => Promise<{ readonly workspaceId: string }>;
}

/** The ways from the chooser into an organization. */
export function useOrganizationWays({ fromInside, activeWorkspaceId, accept }: Options) {
  const enter = useEntrance(fromInside);
  const leaving = useLeaving(fromInside ? toOtherOrganization : undefined);
  const { leave, isPending, error, question } = leaving;
  // Built on the same `leaving`, so switching reports through the `isPending` and `error` returned
  // below.
  const switchTo = useSwitching(leaving);
  /** The workspace, organization or invitation whose button was pressed last. */
  const [pressed, setPressed] = useState<string>();
  return {
    isPending,
    error,
    question,
    // `pressed` isn't cleared when a way ends, so the pending flag is needed to stop the spinner.
    isEntering: (id: string | undefined) => isPending && id === pressed,
    open: (workspaceId: string) => {
      setPressed(workspaceId);
      // The active workspace needs no selecting: the request is skipped, and `enter` is told so.
      const isOpen = workspaceId === activeWorkspaceId;
      switchTo(
        (session) => session.activeWorkspaceId === workspaceId,
        async () => {
          if (!isOpen) await workspaceClient.selectWorkspace({ workspaceId });
        },
        () => enter("/", isOpen),
      );
    },
    openSettings: (organizationId: string) => {
      setPressed(organizationId);
      switchTo(
        (session) => session.activeOrganizationId === organizationId,
        () => organizationClient.selectOrganization({ organizationId }),
        () => enter("/settings/organization"),
      );
    },
    // Uses `leave` directly, since the workspace is known only once accepting has resolved. A
    // result without one leads to the organization's settings instead of the start page.
    join: (invitation: PendingInvitation) => {
      setPressed(invitation.id);
      leave(
        () => accept(invitation),
        ({ workspaceId }) => enter(workspaceId ? "/" : "/settings/organization"),
      );
    },
  };
}
