/*
 * Asks for confirmation, deletes the provider's key and takes it out of the cached list. The
 * parent hears of the success through `onRemoved` and closes this; a failure leaves it open with
 * the error, so the button can be pressed again. Cancel is off while the request runs.
 */
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { useEffect, useRef } from "react";
import type { ModelProvider } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { organizationClient } from "~/pages/api/clients/organization.ts";
import { isNotFound } from "~/pages/api/errors.ts";
import { doOnce } from "~/pages/api/repeat.ts";
import { Button } from "~/pages/ui/button.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { useLateFailure } from "~/pages/ui/use-late-failure.ts";
import { providerKeysQuery } from "./queries.ts";

interface ProviderKeyRemovalProps {
  readonly provider: ModelProvider;
  readonly organizationId: string;
  readonly onRemoved: (text: string) => void;
  readonly onClose: () => void;
}

/** Asks before a key goes. */
export function ProviderKeyRemoval({
  provider,
  organizationId,
  onRemoved,
  onClose,
}: ProviderKeyRemovalProps) {
  const { id, name } = provider;
  const queries = useQueryClient();
  const { queryKey } = providerKeysQuery(organizationId);
  const confirm = useRef<HTMLButtonElement>(null);
  // The menu item that led here has gone, so the focus moves to the confirming button, once, on
  // mount.
  useEffect(() => confirm.current?.focus(), []);
  const tellLate = useLateFailure();
  const removal = useMutation({
    // The name is made of the organization and the provider, as in "remove o1 First", so removals
    // of different keys have different names.
    mutationFn: () =>
      doOnce(
        `remove ${organizationId} ${id}`,
        () => organizationClient.deleteProviderKey({ organizationId, provider: id }),
        isNotFound,
      ),
    onSuccess() {
      // A list that isn't cached stays that way. Otherwise a new object is made instead of
      // changing the cached one, which other readers still hold.
      queries.setQueryData(
        queryKey,
        (list) => list && { ...list, keys: list.keys.filter((key) => key.provider !== id) },
      );
      onRemoved(`${name} key removed.`);
      // Reads the service's own list afterwards, without keeping the removal pending for it.
      void queries.invalidateQueries({ queryKey });
    },
    onError: (error) => tellLate(`${name} key wasn’t removed`, error),
  });
  return (
    <div className="mt-4 grid gap-4">
      <p className="text-sm">
        Remove your organization’s {name} key? Requests already running may finish with it.
      </p>
      {removal.error && <ErrorNotice variant="banner" error={removal.error} />}
      <div className="flex flex-wrap items-center gap-2">
        <Button
          ref={confirm}
          variant="danger"
          size="sm"
          pending={removal.isPending}
          onClick={() => removal.mutate()}
        >
          Remove key
        </Button>
        <Button variant="secondary" size="sm" disabled={removal.isPending} onClick={onClose}>
          Cancel
        </Button>
        {removal.isPending && <output className="text-meta">Removing…</output>}
      </div>
    </div>
  );
}
