import { useMutation, useQuery, useQueryClient } from "@tanstack/react-query";
import { type FormEvent, useId, useState } from "react";
import { withoutHiddenSigns } from "~/packages/agreed/hidden-signs.ts";
import { organizationClient } from "~/pages/api/clients/organization.ts";
import { isAlreadyExists, isOrganizationFull } from "~/pages/api/errors.ts";
import { workspacesQuery } from "~/pages/api/queries.ts";
import { doOnce } from "~/pages/api/repeat.ts";
import { Button } from "~/pages/ui/button.tsx";
import { Dialog, DialogFooter } from "~/pages/ui/dialog.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { Input } from "~/pages/ui/input.tsx";
import { Select } from "~/pages/ui/select.tsx";
import { useOrganization } from "../scope/organization-scope.tsx";
import { membersQuery } from "./members-query.ts";
import { memberRoleOptions, roleOf, type RoleName } from "./roles.ts";

interface InviteDialogProps {
  readonly open: boolean;
  readonly onClose: () => void;
  readonly onInvited: () => void;
  readonly onFull: (error: unknown) => void;
}

/** Invites one person. What was typed stays for the next time it opens. */
export function InviteDialog({ open, onClose, onInvited, onFull }: InviteDialogProps) {
  const { id: organizationId, name } = useOrganization();
  const queries = useQueryClient();
  const workspaces = useQuery(workspacesQuery);
  const [emailId, roleId] = [useId(), useId()];
  const [email, setEmail] = useState("");
  const [role, setRole] = useState<RoleName>("member");

  const invitation = useMutation({
    mutationFn: () => {
      const own = (workspaces.data?.workspaces ?? []).filter((one) => one.organizationId === organizationId);
      const invite = () =>
        organizationClient.inviteMember({
          organizationId,
          email,
          role: roleOf[role],
          // An admin is in all of them anyway.
          workspaceIds: role === "admin" ? [] : own.map(({ id }) => id),
        });
      return doOnce(`invite ${organizationId} ${role} ${email}`, invite, isAlreadyExists);
    },
    onSuccess() {
      setEmail("");
      setRole("member");
      onInvited();
    },
    onError: (error) => isOrganizationFull(error) && onFull(error),
    onSettled: () => void queries.invalidateQueries({ queryKey: membersQuery(organizationId).queryKey }),
  });
  const close = () => {
    invitation.reset();
    onClose();
  };
  const submit = (event: FormEvent) => {
    event.preventDefault();
    invitation.mutate();
  };
  return (
    <>
      <Dialog
        open={open}
        onOpenChange={(isOpen) => !isOpen && !invitation.isPending && close()}
        title={`Invite to ${name}`}
        description="They’ll sign in with this email and accept the invitation to join your organization."
      >
        <form className="grid gap-4" onSubmit={submit}>
          <div className="grid gap-2">
            <label htmlFor={emailId} className="text-row-title">
              Email address
            </label>
            <Input
              id={emailId}
              type="email"
              autoComplete="off"
              required
              placeholder="name@example.com"
              value={email}
              onChange={({ target }) => setEmail(withoutHiddenSigns(target.value))}
            />
          </div>
          <div className="grid gap-2">
            <label htmlFor={roleId} className="text-row-title">
              Organization role
            </label>
            <Select id={roleId} items={memberRoleOptions} value={role} onValueChange={setRole} />
          </div>
          {workspaces.isError && (
            <ErrorNotice
              variant="banner"
              error={workspaces.error}
              retry={workspaces.refetch}
              retrying={workspaces.isFetching}
            />
          )}
          {invitation.error && !isOrganizationFull(invitation.error) && (
            <ErrorNotice variant="banner" error={invitation.error} />
          )}
          <DialogFooter>
            <Button type="submit" disabled={!workspaces.data} pending={invitation.isPending}>
              Send invitation
            </Button>
          </DialogFooter>
        </form>
      </Dialog>
      <span role="status" className="sr-only">
        {invitation.isSuccess && "Invitation sent"}
      </span>
    </>
  );
}
