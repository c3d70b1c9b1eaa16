/*
 * Puts together the page of members and invitations, with search, tabs, invite dialog and error
 * banner. One query delivers both lists; they are filtered here and handed down, while the chosen
 * tab lives in the address and the search text in local state. Role changes and invitation actions
 * come from hooks that share one notice element, and their errors meet in one banner. Both ways of
 * finding the organization full, the local count and an error from the service, end in showFull.
 */
import { useMutation, useQuery, useQueryClient } from "@tanstack/react-query";
import { getRouteApi, useNavigate } from "@tanstack/react-router";
import { type RefObject, useEffect, useRef, useState } from "react";
import { searchKey } from "~/packages/agreed/search-key.ts";
import {
  type OrganizationMember,
  OrganizationRole,
} from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { organizationClient } from "~/pages/api/clients/organization.ts";
import { isPermissionDenied, memberLimit } from "~/pages/api/errors.ts";
import { organizationsQuery, sessionQuery } from "~/pages/api/queries.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { doOnce } from "~/pages/api/repeat.ts";
import { useUserId } from "~/pages/base/people.ts";
import { Button } from "~/pages/ui/button.tsx";
import { cardVariants } from "~/pages/ui/card-variants.ts";
import { EmptyState } from "~/pages/ui/empty-state.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { InviteIcon } from "~/pages/ui/icons.tsx";
import { Input } from "~/pages/ui/input.tsx";
import { PageHeading } from "~/pages/ui/page-pieces.tsx";
import { FirstQueryError } from "~/pages/ui/query-state.tsx";
import { SegmentedControl } from "~/pages/ui/segmented.tsx";
import { Skeleton, SkeletonInline, SkeletonRows } from "~/pages/ui/skeleton.tsx";
import { useLateFailure } from "~/pages/ui/use-late-failure.ts";
import { OrganizationFullDialog } from "../organizations/organization-full-dialog.tsx";
import { useOrganization } from "../scope/organization-scope.tsx";
import { InvitationList } from "./invitation-list.tsx";
import { InviteDialog } from "./invite-dialog.tsx";
import { MemberList } from "./member-list.tsx";
import { membersQuery } from "./members-query.ts";
import { roleOf, type RoleName } from "./roles.ts";
import { useInvitationActions } from "./use-invitation-actions.ts";

const route = getRouteApi("/settings/organization/people");

/**
 * The two values the address can ask for. "members" is the default and is left out of the address.
 */
type Tab = "members" | "invitations";

/** Who is in the organization, and who is invited. */
export function MembersPage() {
  const organization = useOrganization();
  const isAdmin = organization.role === OrganizationRole.ADMIN;
  const navigate = useNavigate();
  const { tab: askedFor } = route.useSearch();
  // Whoever isn't an admin gets the members, even when the address asks for invitations. The role
  // is checked on each render, so losing the admin role also closes the invitations tab.
  const tab: Tab = isAdmin && askedFor ? askedFor : "members";
  // Zero stands for a limit that isn't known, as before the session has loaded. The code below
  // then shows a bare count and lets the invite dialog open.
  const { data: limit = 0 } = useQuery({ ...sessionQuery, select: (session) => session.memberLimit });
  const people = useQuery(membersQuery(organization.id));
  const [search, setSearch] = useState("");
  const [isInviting, setInviting] = useState(false);
  // The limit is kept beside the flag, and closing changes only the flag, so the number in the
  // dialog stays the same while it closes.
  const [full, setFull] = useState({ isOpen: false, limit: 0 });

  // Closes the invite dialog first, so that the two dialogs don't stand over each other. A limit
  // carried by the error wins over the one from the session, which may be older; without an error,
  // or with none in it, the session's limit is used.
  const showFull = (error?: unknown) => {
    setInviting(false);
    setFull({ isOpen: true, limit: memberLimit(error) || limit });
  };
  // Points at a wrapper that is rendered even when there is no error, so the hooks have an element
  // to refer to before the first failure.
  const notice = useRef<HTMLDivElement>(null);
  const invitationActions = useInvitationActions(organization.id, { notice, onFull: showFull });
  const roleChange = useRoleChange(organization.id, notice);
  // Changes the address rather than local state; the new tab comes back through route.useSearch.
  // Choosing the members clears the parameter.
  const openTab = (next: Tab) =>
    void navigate({
      to: "/settings/organization/people",
      search: next === "invitations" ? { tab: next } : {},
      resetScroll: false,
    });

  // Both lists are empty until the query has answered. The empty state below therefore also asks
  // for people.data, or it would claim during loading that nobody is there.
  const { members = [], invitations = [] } = people.data ?? {};
  // Takes the unfiltered members, since a search could hide the viewer's own row.
  useOwnRole(members);
  // The typed text and the texts it is compared with go through the same searchKey, so they are
  // matched in the same form. An empty key is contained in any text, which shows everybody when
  // nothing is typed.
  const key = searchKey(search.trim());
  const matches = (text: string) => searchKey(text).includes(key);
  // Name and email are matched as one text, so the key may be found in either.
  const shownMembers = members.filter(({ name, email }) => matches(`${name} ${email}`));
  const shownInvitations = invitations.filter(({ email }) => matches(email));
  // Looks only at the list of the open tab: a search that finds members but no invitations is
  // empty on the invitations tab.
  const isEmpty = !(tab === "members" ? shownMembers : shownInvitations).length;
  // Called as a function and not written as an element, because the result is tested below: a
  // failed query takes the place of the invite button, the lists and the banner.
  const failure = FirstQueryError(people);
  // The banner holds one error, and one from the invitations goes before one from a role change.
  const error = invitationActions.error ?? roleChange.error;
  return (
    <>
      <PageHeading
        title="Members"
        description={`Who belongs to ${organization.name}.`}
        actions={
          isAdmin &&
          !failure && (
            <Button
              size="sm"
              onClick={() => (limit && members.length >= limit ? showFull() : setInviting(true))}
            >
              <InviteIcon />
              Invite people
            </Button>
          )
        }
      />
      {failure}
      <div ref={notice}>
        {!failure && error && <ErrorNotice variant="banner" error={error} className="mb-4" />}
      </div>
      {!failure && (
        <div className={cardVariants({ surface: "flat", padding: "none" })}>
          <div className="flex flex-wrap items-center justify-between gap-3 border-b border-line-subtle p-4">
            <ListChoice
              tab={tab}
              onTab={isAdmin ? openTab : undefined}
              members={people.data && countText(members.length, limit)}
              invitations={people.data && `${invitations.length}`}
            />
            <Input
              variant="search"
              aria-label="Search members"
              placeholder="Search name or email"
              className="w-60 max-sm:w-full"
              value={search}
              onChange={({ target }) => setSearch(target.value)}
            />
          </div>
          {people.isPending && (
            <Skeleton label="Loading people">
              <SkeletonRows count={3} size="card" />
            </Skeleton>
          )}
          {people.data && isEmpty && <NobodyShown isSearching={key !== ""} />}
          {people.data && tab === "members" && (
            <MemberList
              members={members}
              shown={shownMembers}
              isRoleChanging={roleChange.isPending}
              onRoleChange={(userId, role) => roleChange.mutate({ userId, role })}
            />
          )}
          {tab === "invitations" && (
            <InvitationList
              invitations={shownInvitations}
              now={people.dataUpdatedAt}
              actions={invitationActions}
            />
          )}
        </div>
      )}
      <span role="status" className="sr-only">
        {roleChange.isSuccess && "Saved"}
      </span>
      <InviteDialog
        open={isInviting}
        onClose={() => setInviting(false)}
        onInvited={() => {
          setInviting(false);
          // A search left in place could filter out the very invitation that was just sent, so it
          // is cleared before the tab opens.
          setSearch("");
          openTab("invitations");
        }}
        onFull={showFull}
      />
      <OrganizationFullDialog
        admin
        open={full.isOpen}
        organization={organization.name}
        limit={full.limit}
        onClose={() => setFull((shown) => ({ ...shown, isOpen: false }))}
      />
    </>
  );
}

/**
 * The counts arrive as finished text, so that a known zero is the string "0" and can be told from
 * a count that is still loading.
 */
interface ListChoiceProps {
  readonly tab: Tab;
  /** Absent for whoever sees only the members. */
  readonly onTab: ((tab: Tab) => void) | undefined;
  /** How many there are, once that is known. */
  readonly members: string | undefined;
  /**
   * Undefined until the people have loaded.
   */
  readonly invitations: string | undefined;
}

/**
 * Without onTab there is nothing to choose, and a plain line with the member count replaces the
 * control.
 */
function ListChoice({ tab, onTab, members, invitations }: ListChoiceProps) {
  const unknown = <SkeletonInline />;
  // The nullish check puts the placeholder in only for a missing count.
  if (!onTab) return <p className="text-sm">{members ?? unknown} members</p>;
  return (
    <SegmentedControl
      aria-label="Members list"
      value={tab}
      onValueChange={onTab}
      items={[
        { value: "members", label: <>Members {members ?? unknown}</> },
        { value: "invitations", label: <>Invitations {invitations ?? unknown}</> },
      ]}
    />
  );
}

/**
 * With a search the text is the same on both tabs. Without one it speaks of invitations, the list
 * that can be empty while the organization has members.
 */
function NobodyShown({ isSearching }: { readonly isSearching: boolean }) {
  if (isSearching) return <EmptyState size="section" title="No people match your search" />;
  return (
    <EmptyState
      size="section"
      title="No pending invitations"
      description="People you invite appear here until they join."
    />
  );
}

/**
 * Sends a role change and reads the lists again afterwards. Nothing is changed in the cache
 * beforehand, so a select keeps showing the old role until the new list arrives.
 */
function useRoleChange(organizationId: string, notice: RefObject<Element | null>) {
  const queries = useQueryClient();
  const viewerId = useUserId();
  const tellLate = useLateFailure(notice);
  return useMutation({
    // The role is part of the key, so making someone an admin and then a member again are two
    // different requests to doOnce.
    mutationFn: ({ userId, role }: { readonly userId: string; readonly role: RoleName }) =>
      doOnce(
        `role ${organizationId} ${userId} ${role}`,
        () => organizationClient.updateMember({ organizationId, userId, role: roleOf[role] }),
        // Whoever is no longer an admin by it can't ask again.
        (error) => userId === viewerId && isPermissionDenied(error),
      ),
    onError: (error) => tellLate("The role didn’t change", error),
    // Runs after success and failure alike, so the list shows what the service holds in both
    // cases. The promise is returned on purpose: the mutation stays pending until the refetch is
    // over, which keeps the role selects disabled until they show current roles.
    onSettled(_answer, _error, { userId }) {
      // The person's own rights reach into everything.
      if (userId === viewerId) return queries.invalidateQueries();
      // Someone else's role touches only the lists with people in them, so the rest of the cache
      // is left alone.
      return Promise.all([
        queries.invalidateQueries({ queryKey: queryKeys.organizationPeople(organizationId) }),
        queries.invalidateQueries({ queryKey: queryKeys.people() }),
      ]);
    },
  });
}

/** The list of members may tell first that the person became an admin, or is none any more. */
function useOwnRole(members: readonly OrganizationMember[]): void {
  const organization = useOrganization();
  const queries = useQueryClient();
  const viewerId = useUserId();
  // Undefined while the members are loading or if the viewer isn't among them; neither counts as a
  // change.
  const own = members.find(({ userId }) => userId === viewerId);
  // Compares two cached answers. If the member list says ADMIN and the organization record still
  // says MEMBER, this is true and the organizations are read again; once both agree it turns
  // false.
  const hasChanged = own !== undefined && own.role !== organization.role;
  // Depends on the flag and not on the members, so new member lists with the same disagreement
  // don't start another refetch.
  useEffect(() => {
    if (hasChanged) void queries.invalidateQueries({ queryKey: organizationsQuery.queryKey });
  }, [hasChanged, queries]);
}

/**
 * With 3 members and a limit of 10 this gives "3 of 10"; with a limit of 0, just "3".
 */
function countText(count: number, limit: number): string {
  return limit ? `${count} of ${limit}` : `${count}`;
}
