/*
 * Asks for a name and a handle and creates an organization with them. Submitting gives `leave` two
 * functions: one runs the creation, the other refetches, closes the dialog, clears both fields and
 * calls `onCreated` with the new id. The creation is repeated when the connection is lost, and a
 * repeat that finds the organization already made returns that one instead of failing.
 */
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { useId, useRef, useState, type FormEvent } from "react";
import { longestName } from "~/packages/agreed/limits.ts";
import type { Organization } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { organizationClient } from "~/pages/api/clients/organization.ts";
import { isAlreadyExists, isConnectionLost } from "~/pages/api/errors.ts";
import { refetchAll } from "~/pages/api/refetch-all.ts";
import { repeatWhenLost } from "~/pages/api/repeat.ts";
import { slugify, trimTrailingHyphens } from "~/pages/api/slug.ts";
import { Button } from "~/pages/ui/button.tsx";
import { Dialog, DialogFooter } from "~/pages/ui/dialog.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { Input } from "~/pages/ui/input.tsx";
import { toOtherOrganization, useLeaving } from "~/pages/ui/use-leaving.tsx";

interface Props {
  readonly open: boolean;
  readonly onOpenChange: (open: boolean) => void;
  /** The app opens anew in the organization, without what isn't saved. */
  readonly reopens: boolean;
  /** Leads into it; the dialog waits for that. */
  readonly onCreated: (organizationId: string) => unknown;
}

/**
 * Compared with the handle after its last hyphens are gone: "ab-" counts as 2, so the button stays
 * disabled.
 */
const shortestHandle = 3;

/**
 * Asks the service and not the cache, which may not know of an organization whose creation got no
 * answer. Undefined means that no listed organization has this handle.
 */
async function ownWithHandle(handle: string): Promise<Organization | undefined> {
  const { organizations } = await organizationClient.listOrganizations({});
  return organizations.find(({ slug }) => slug === handle);
}

export function CreateOrganizationDialog({ open, onOpenChange, reopens, onCreated }: Props) {
  const queries = useQueryClient();
  const [nameId, handleId] = [useId(), useId()];
  const [name, setName] = useState("");
  /** What the person typed; until then the handle follows the name. */
  const [typedHandle, setTypedHandle] = useState<string>();
  // An emptied handle field holds "" and not undefined, so `??` keeps it empty and the handle
  // doesn't go back to following the name.
  const handle = typedHandle ?? trimTrailingHyphens(slugify(name));
  // A typed handle may end in a hyphen for the moment: "acme-" stays in the field on the way to
  // "acme-labs", while "acme" is what would be sent.
  const slug = trimTrailingHyphens(handle);

  /** The handle of an organization that may have been made: its answer got lost. */
  const unheard = useRef<string>(undefined);
  const creation = useMutation({
    mutationFn: () =>
      repeatWhenLost(async () => {
        try {
          return await organizationClient.createOrganization({ name, slug });
        } catch (error) {
          // That the handle exists counts as success only if an earlier attempt with the same
          // handle got no answer. Say "acme" is created but the answer is lost: `unheard` becomes
          // "acme" and the error is thrown on, so the creation is repeated. The repeat is told
          // that "acme" exists, finds it in the list and returns it. Without the comparison,
          // entering the handle of an organization the person already has would open that one
          // instead of showing the error.
          const made =
            unheard.current === slug && isAlreadyExists(error) ? await ownWithHandle(slug) : undefined;
          if (isConnectionLost(error)) unheard.current = slug;
          if (!made) throw error;
          return { organization: made };
        }
      }),
  });
  const { leave, isPending, question } = useLeaving(reopens ? toOtherOrganization : undefined);
  const close = () => {
    // Clears the error, which would otherwise still show when the dialog opens again. Name and
    // handle aren't cleared here, so canceling keeps them while this component stays mounted.
    creation.reset();
    onOpenChange(false);
  };
  const submit = (event: FormEvent) => {
    event.preventDefault();
    leave(
      () => creation.mutateAsync(),
      async ({ organization }) => {
        // Awaited first, so the lists have been read again before `onCreated` leads into the new
        // organization.
        await refetchAll(queries);
        close();
        setName("");
        setTypedHandle(undefined);
        return onCreated(organization?.id ?? "");
      },
    );
  };
  return (
    <Dialog
      open={open}
      onOpenChange={(isOpen) => !isOpen && !isPending && close()}
      title="Create organization"
      description="A home for your company, its people, and its work."
    >
      <form className="flex flex-col gap-4" onSubmit={submit}>
        <div className="flex flex-col gap-2">
          <label htmlFor={nameId} className="text-row-title">
            Name
          </label>
          <Input
            id={nameId}
            maxLength={longestName}
            value={name}
            onChange={({ target }) => setName(target.value)}
          />
        </div>
        <div className="flex flex-col gap-2">
          <label htmlFor={handleId} className="text-row-title">
            Handle
          </label>
          <Input
            id={handleId}
            aria-describedby={`${handleId}-hint`}
            value={handle}
            onChange={({ target }) => setTypedHandle(slugify(target.value))}
          />
          <p id={`${handleId}-hint`} className="text-meta">
            3–48 lowercase letters, numbers, and hyphens.
          </p>
        </div>
        {creation.error && <ErrorNotice variant="banner" error={creation.error} />}
        <DialogFooter>
          <Button variant="secondary" disabled={isPending} onClick={close}>
            Cancel
          </Button>
          <Button type="submit" disabled={!name.trim() || slug.length < shortestHandle} pending={isPending}>
            Create organization
          </Button>
        </DialogFooter>
      </form>
      {question}
    </Dialog>
  );
}
