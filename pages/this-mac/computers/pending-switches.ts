import { type QueryFilters, useMutation, useQueryClient } from "@tanstack/react-query";
import { type RefObject, useState } from "react";
import { useLateFailure } from "~/pages/ui/use-late-failure.ts";

interface PendingSwitches {
  /** What people chose and the service hasn't settled yet, by item. */
  readonly pending: ReadonlyMap<string, boolean>;
  /** Why the last change failed. */
  readonly error: unknown;
  readonly flip: (id: string, isOn: boolean) => void;
}

/** Switches that show a choice at once and then what the service made of it. The error stands above their list. */
export function usePendingSwitches(
  /** What they are about. */
  what: string,
  send: (id: string, isOn: boolean) => Promise<unknown>,
  stale: readonly QueryFilters[],
  list: RefObject<Element | null>,
): PendingSwitches {
  const queries = useQueryClient();
  const [pending, setPending] = useState<ReadonlyMap<string, boolean>>(new Map());
  const tellLate = useLateFailure(list);
  const change = useMutation({
    mutationFn: ({ id, isOn }: { readonly id: string; readonly isOn: boolean }) => send(id, isOn),
    onMutate: ({ id, isOn }) => setPending((shown) => new Map(shown).set(id, isOn)),
    onError: (error) => tellLate(`${what} didn’t change`, error),
    async onSettled(_data, _error, { id }) {
      await Promise.all(stale.map((filters) => queries.invalidateQueries(filters)));
      setPending((shown) => new Map([...shown].filter(([one]) => one !== id)));
    },
  });
  return { pending, error: change.error, flip: (id, isOn) => change.mutate({ id, isOn }) };
}
