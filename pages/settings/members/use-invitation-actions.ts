/*
 * Gives the invitation list its two actions, sending again and cancelling, together with the error
 * to show and the id of the invitation just sent. Both actions refresh the shared people query
 * when they settle, whether they succeeded or not. A full organization is told through onFull and
 * kept out of the returned error, so it doesn't show twice.
 */
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { type RefObject, useEffect, useState } from "react";
import type { ListMembersResponse } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { organizationClient } from "~/pages/api/clients/organization.ts";
import { isNotFound, isOrganizationFull } from "~/pages/api/errors.ts";
import { doOnce } from "~/pages/api/repeat.ts";
import { toast } from "~/pages/ui/toast.tsx";
import { useLateFailure } from "~/pages/ui/use-late-failure.ts";
import { membersQuery } from "./members-query.ts";

/**
 * Milliseconds for which an invitation stays marked as sent.
 */
const sentMs = 2000;

interface InvitationActionOptions {
  /** Where the error stands. */
  readonly notice: RefObject<Element | null>;
  /** Tells in a dialog that nobody else can join. */
  readonly onFull: (error: unknown) => void;
}

/** What admins do about the organization's open invitations. */
export function useInvitationActions(organizationId: string, { notice, onFull }: InvitationActionOptions) {
  const queries = useQueryClient();
  const { queryKey } = membersQuery(organizationId);
  const refresh = () => queries.invalidateQueries({ queryKey });
  /** The invitation that was just sent again; each time it is a new mark with a time of its own. */
  const [sent, setSent] = useState<{ readonly id: string }>();
  // A new mark is a new object even for the same id, so the effect runs again and its cleanup
  // stops the older timer. Otherwise that timer would end the new mark early.
  useEffect(() => {
    if (!sent) return undefined;
    const timer = setTimeout(() => setSent(undefined), sentMs);
    return () => clearTimeout(timer);
  }, [sent]);

  const tellLate = useLateFailure(notice);
  const tellLeft = useLateFailure();
  const resend = useMutation({
    mutationFn: (invitationId: string) =>
      organizationClient.resendInvitation({ organizationId, invitationId }),
    // Takes the old mark away, so that it can't pass for the result of the new attempt.
    onMutate: () => setSent(undefined),
    onError(error) {
      const isFull = isOrganizationFull(error);
      if (isFull) onFull(error);
      // With a full organization the dialog has the word, so this notice isn't tied to the
      // banner's element.
      const tell = isFull ? tellLeft : tellLate;
      tell("The invitation wasn’t sent again", error);
    },
    // The mark is set after the refresh, so its two seconds don't run out while the list is still
    // loading.
    async onSettled(_answer, error, id) {
      await refresh();
      if (!error) setSent({ id });
    },
  });
  const cancel = useMutation({
    mutationFn: (invitationId: string) =>
      doOnce(
        `cancel ${invitationId}`,
        () => organizationClient.cancelInvitation({ organizationId, invitationId }),
        isNotFound,
      ),
    onSuccess(_answer, canceled) {
      // Works because onSuccess runs before onSettled: the cached list still holds the invitation,
      // and the refresh that drops it hasn't begun. If it isn't found, the toast does without the
      // email.
      const list = queries.getQueryData<ListMembersResponse>(queryKey);
      const email = list?.invitations.find(({ id }) => id === canceled)?.email;
      toast(email ? `Invitation to ${email} canceled` : "Invitation canceled");
    },
    onError: (error) => tellLate("The invitation wasn’t canceled", error),
    // The refresh isn't awaited, so cancelling counts as finished before the new list is there.
    onSettled: () => void refresh(),
  });
  return {
    resend,
    cancel,
    sentId: sent?.id,
    error: cancel.error ?? (isOrganizationFull(resend.error) ? null : resend.error),
  };
}
