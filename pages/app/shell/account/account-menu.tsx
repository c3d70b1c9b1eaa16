/*
 * Shows the signed-in person's avatar with a menu for organizations, settings and signing out, or
 * a link to sign in when there is no user. The session query comes first, and the organizations
 * query waits for its user. From the two together come the name, the avatar and the mark for
 * waiting invitations. Signing out runs through a hook that supplies the action, its pending state
 * and a question to render.
 */
import { useQuery } from "@tanstack/react-query";
import { Link } from "@tanstack/react-router";
import { errorMessage } from "~/pages/api/errors.ts";
import { organizationsQuery, sessionQuery } from "~/pages/api/queries.ts";
import { useSignOut } from "~/pages/signin/use-sign-out.tsx";
import { Avatar } from "~/pages/ui/avatar.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { countOf } from "~/pages/ui/format.ts";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { iconSize, NextIcon, OrganizationIcon, SettingsIcon, SignOutIcon } from "~/pages/ui/icons.tsx";
import { Menu, MenuContent, MenuItem, MenuSeparator, MenuTrigger } from "~/pages/ui/menu.tsx";
import { listRowVariants } from "~/pages/ui/rows.tsx";
import { toast } from "~/pages/ui/toast.tsx";

interface AccountMenuProps {
  /** The side of its bar on which it stands. */
  readonly align?: "start" | "end";
}

/** The toast that tells of it. */
const failedSignOut = "failed-sign-out";

/** Who is signed in, where they can go from here, and the way out. */
export function AccountMenu({ align = "start" }: AccountMenuProps) {
  const session = useQuery(sessionQuery);
  const user = session.data?.user;
  // Disabled until a user is known, so nobody who is signed out causes this request.
  const organizations = useQuery({ ...organizationsQuery, enabled: !!user });
  const list = organizations.data;
  // Both outcomes use the same toast ID: a failure raises the toast, and a later success closes
  // it, so an outdated failure doesn't stay on screen.
  const leave = useSignOut({
    onDone: () => toast.close(failedSignOut),
    onError: (error) =>
      toast.error("You weren’t signed out", { id: failedSignOut, detail: errorMessage(error) }),
  });
  // Whether anyone is signed in isn't known yet, so an empty space holds the place instead of a
  // sign-in link that might vanish a moment later.
  if (session.isPending) return <span aria-hidden className="size-8" />;
  // Also reached when the session couldn't be loaded: the query is then no longer pending, but has
  // no user.
  if (!user) return <SignInLink />;

  // Undefined while the list is loading, after it failed, or when no organization in it has the
  // active ID. The menu works without one.
  const organization = list?.organizations.find(({ id }) => id === session.data?.activeOrganizationId);
  const invitations = list?.invitations ?? [];
  // Uses || so that an empty profile name falls through as well. If user.name is empty too, the
  // name line is left out and the avatar goes by the email address.
  const name = organization?.profile?.name || user.name;
  // The sign-out question stands beside the menu, not inside its content, so it doesn't depend on
  // the menu staying open. The notice about organizations is for a failed first load; a failed
  // refresh keeps the list that was there.
  return (
    <>
      <Menu>
        <MenuTrigger
          render={
            <IconButton label={accountLabel(invitations.length)} side="top" size="sm" round className="p-0!">
              <Avatar size="sm" name={name || user.email} imageId={organization?.profile?.imageId} />
              {invitations.length > 0 && (
                <span className="absolute -end-0.5 -top-0.5 size-2.5 rounded-full bg-warning ring-2 ring-sidebar" />
              )}
            </IconButton>
          }
        />
        <MenuContent side="top" align={align}>
          <div className="grid gap-0.5 px-2 py-1.5">
            {name && <span className="truncate text-row-title">{name}</span>}
            <span className="truncate text-meta">{user.email}</span>
            {organization && <span className="truncate text-meta">{organization.name}</span>}
            {organizations.isLoadingError && (
              <ErrorNotice>Your organizations didn’t load: {errorMessage(organizations.error)}</ErrorNotice>
            )}
          </div>
          <MenuSeparator />
          {invitations.length > 0 && (
            <MenuItem render={<Link to="/workspaces" search={{ choose: true }} />}>
              <span className="grid size-4 place-items-center">
                <span className="size-2 rounded-full bg-warning" />
              </span>
              <span className="truncate">
                {invitations.length === 1
                  ? `Join ${invitations[0]?.organizationName}`
                  : `${invitations.length} invitations`}
              </span>
            </MenuItem>
          )}
          <MenuItem render={<Link to="/workspaces" search={{ choose: true }} />}>
            <OrganizationIcon />
            Switch organization…
          </MenuItem>
          <MenuItem render={<Link to="/settings" />}>
            <SettingsIcon />
            Settings
          </MenuItem>
          <MenuItem disabled={leave.isPending} onClick={leave.signOut}>
            <SignOutIcon />
            Sign out
          </MenuItem>
        </MenuContent>
      </Menu>
      {leave.question}
    </>
  );
}

/**
 * The coloured dot on the avatar has no text, so the button's label is what tells a screen reader
 * about waiting invitations.
 */
function accountLabel(invitations: number): string {
  if (invitations === 0) return "Account menu";
  return `Account menu, ${countOf(invitations, "invitation")} waiting`;
}

/**
 * Stands in for the whole menu when there is no user.
 */
function SignInLink() {
  return (
    <Link to="/login" className={listRowVariants()}>
      <Avatar size="sm" name="Zumo" />
      <span className="min-w-0 flex-1 truncate">Sign in to Zumo</span>
      <NextIcon size={iconSize.md} />
    </Link>
  );
}
