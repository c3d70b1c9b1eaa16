/*
 * Offers a button that opens a dialog with a switch for each other person in the workspace. The
 * people and those who have access come from two queries that are joined by user id, and both must
 * succeed before the list shows. A flip shows at once as a pending choice, is sent, and gives way
 * to the fetched access when the refetch is over.
 */
import { useQuery } from "@tanstack/react-query";
import { useRef, useState } from "react";
import type { Computer } from "~/packages/api/gen/zumo/compute/v1/computer_pb.ts";
import { computerClient } from "~/pages/api/clients/computer.ts";
import { sessionQuery } from "~/pages/api/queries.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { peopleQuery, useUserId } from "~/pages/base/people.ts";
import { Button } from "~/pages/ui/button.tsx";
import { cardVariants } from "~/pages/ui/card-variants.ts";
import { Dialog } from "~/pages/ui/dialog.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { PersonRow } from "~/pages/ui/rows.tsx";
import { Skeleton, SkeletonText } from "~/pages/ui/skeleton.tsx";
import { Switch } from "~/pages/ui/switch.tsx";
import { usePendingSwitches } from "./pending-switches.ts";

/** Lets the owner of a Mac choose who may use it. */
export function ShareComputerButton({ computer }: { readonly computer: Computer }) {
  // The open state lives here, outside the dialog, so closing it drops the people and their
  // queries but not this button.
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <Button variant="secondary" size="sm" onClick={() => setOpen(true)}>
        Share…
      </Button>
      <ShareComputerDialog computer={computer} open={isOpen} onOpenChange={setOpen} />
    </>
  );
}

interface ShareComputerDialogProps {
  readonly computer: Computer;
  readonly open: boolean;
  readonly onOpenChange: (open: boolean) => void;
}

function ShareComputerDialog({ computer, open, onOpenChange }: ShareComputerDialogProps) {
  return (
    <Dialog
      open={open}
      onOpenChange={onOpenChange}
      title={`Share ${computer.name || "Mac"}`}
      description="Zumo can run the tasks of the people you choose on it."
    >
      <ComputerPeople computer={computer} />
    </Dialog>
  );
}

/** Lives only while the dialog is open, and its queries with it. */
function ComputerPeople({ computer: { id: computerId, name, namespaces } }: { readonly computer: Computer }) {
  const userId = useUserId();
  const { data: session } = useQuery(sessionQuery);
  const organizationId = session?.activeOrganizationId ?? "";
  // The computer's first namespace goes before the active workspace, so the people are those of
  // the place where the computer is. An empty id falls through like a missing one.
  const workspaceId = namespaces[0]?.workspaceId || session?.activeWorkspaceId || "";
  const people = useQuery(peopleQuery(workspaceId));
  // Without a workspace the query is off but still counts as pending, so the skeleton stays until
  // the session brings one.
  const access = useQuery({
    queryKey: queryKeys.computers(organizationId, computerId),
    queryFn: ({ signal }) => computerClient.listComputerAccess({ workspaceId, computerId }, { signal }),
    enabled: workspaceId !== "",
  });
  const list = useRef<HTMLUListElement>(null);
  // Two lists go stale with a change: who has access to this computer, and the organization's
  // computers, whose rows tell how many people each is shared with. `exact` keeps the second
  // filter from also matching the access lists of other computers.
  const switches = usePendingSwitches(
    `Who may use ${name || "your Mac"}`,
    (person, allowed) =>
      computerClient.setComputerAccess({ workspaceId, computerId, userId: person, allowed }),
    [
      { queryKey: queryKeys.computers(organizationId, computerId) },
      { queryKey: queryKeys.computers(organizationId), exact: true },
    ],
    list,
  );

  // A query that failed hides the skeleton. Its error goes before that of a switch, and only a
  // failed load gets a retry, which fetches both queries again; a refused switch can simply be
  // flipped once more.
  const failed = [people, access].filter((query) => query.isError);
  const error = failed[0]?.error ?? switches.error;
  // The person who looks is left out, as the switches are for others. The list is also empty while
  // people load, so the note about being alone waits for both queries to succeed.
  const others = people.data?.people.filter((person) => person.userId !== userId) ?? [];
  return (
    <>
      {!!error && (
        <ErrorNotice
          variant="banner"
          error={error}
          retry={failed.length ? () => Promise.all([people.refetch(), access.refetch()]) : undefined}
          retrying={people.isFetching || access.isFetching}
        />
      )}
      {!failed.length && (people.isPending || access.isPending) && (
        <Skeleton label="Loading people">
          <SkeletonText lines={2} />
        </Skeleton>
      )}
      {people.isSuccess && access.isSuccess && others.length > 0 && (
        <ul ref={list} className={cardVariants({ surface: "flat", padding: "none" })}>
          {others.map((person) => (
            <PersonRow key={person.userId} name={person.name} email={person.email} imageId={person.imageId}>
              <Switch
                aria-label={person.name || person.email}
                checked={
                  switches.pending.get(person.userId) ??
                  access.data.people.some((one) => one.userId === person.userId)
                }
                disabled={switches.pending.has(person.userId)}
                onCheckedChange={(allowed) => switches.flip(person.userId, allowed)}
              />
            </PersonRow>
          ))}
        </ul>
      )}
      {people.isSuccess && access.isSuccess && !others.length && (
        <p className="text-sm text-fg-secondary">No one else is in your organization yet.</p>
      )}
    </>
  );
}
