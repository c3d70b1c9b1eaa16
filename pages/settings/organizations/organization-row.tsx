/*
 * Shows one organization as a card that opens its workspace, next to a button for its settings.
 * The parent tracks what is running and passes it down as flags, and the presses go back up with
 * an id: the workspace's for opening, the organization's for settings. Settings stay reachable
 * without a workspace, while opening does not.
 */
import {
  OrganizationRole,
  type Organization,
} from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { Avatar } from "~/pages/ui/avatar.tsx";
import { Button, Spinner } from "~/pages/ui/button.tsx";
import { cardVariants } from "~/pages/ui/card-variants.ts";
import { cn } from "~/pages/ui/class-names.ts";

interface OrganizationRowProps {
  readonly organization: Organization;
  /** Nothing for someone who has no access to its workspace yet. */
  readonly workspaceId: string | undefined;
  /**
   * Blocks both buttons while anything on the page is running; the card is also blocked without a
   * workspace.
   */
  readonly disabled: boolean;
  /**
   * Kept apart from `openingSettings`, so that the spinner appears on the button that was pressed.
   */
  readonly opening: boolean;
  readonly onOpen: (workspaceId: string) => void;
  readonly openingSettings: boolean;
  readonly onOpenSettings: (organizationId: string) => void;
}

/** Opens an organization, or its settings. */
export function OrganizationRow({
  organization,
  workspaceId,
  disabled,
  opening,
  onOpen,
  openingSettings,
  onOpenSettings,
}: OrganizationRowProps) {
  // The two buttons are siblings because HTML doesn't allow a button inside another.
  return (
    <div className="flex items-center gap-2">
      <button
        type="button"
        disabled={!workspaceId || disabled}
        onClick={() => workspaceId && onOpen(workspaceId)}
        className={cn(
          cardVariants({ padding: "sm", pressable: true }),
          "flex min-w-0 flex-1 items-center gap-3",
        )}
      >
        <Avatar name={organization.name} imageId={organization.imageId} />
        <span className="min-w-0">
          <span className="block truncate text-row-title">{organization.name}</span>
          <span className="block text-xs text-fg-secondary">{standing(organization, workspaceId)}</span>
        </span>
        {opening && <Spinner size="sm" label={`Opening ${organization.name}`} className="ms-auto me-1" />}
      </button>
      <Button
        variant="ghost"
        size="sm"
        aria-label={`Settings of ${organization.name}`}
        disabled={disabled}
        pending={openingSettings}
        onClick={() => onOpenSettings(organization.id)}
      >
        Settings
      </Button>
    </div>
  );
}

/**
 * The missing workspace is checked before the role, so the line explains why the card can't be
 * pressed, even to an admin.
 */
function standing({ role }: Organization, workspaceId: string | undefined): string {
  if (!workspaceId) return "Ask an organization admin for access";
  // Any role other than `ADMIN` reads as "Member".
  return role === OrganizationRole.ADMIN ? "Organization admin" : "Member";
}
