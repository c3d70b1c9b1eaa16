import {
  hashKey,
  type QueryClient,
  type QueryKey,
  useIsMutating,
  useMutation,
  useQueryClient,
} from "@tanstack/react-query";

interface InstantSetting<Data, Value> {
  /** The cached answer that holds the value. It is read anew once no change to it is left. */
  readonly queryKey: QueryKey;
  /** Names the queue: its changes go out one after another. */
  readonly name: string;
  readonly get: (data: Data) => Value | undefined;
  readonly set: (data: Data, value: Value) => Data;
  readonly send: (value: Value) => Promise<unknown>;
  /** The value went back to what it was, also when its screen has gone. */
  readonly onBack?: (error: unknown) => void;
}

interface Change<Value> {
  readonly value: Value;
  readonly onSaved?: () => void;
}

/** The changes of one value that are under way. */
interface Queue {
  /** What the service has. */
  readonly confirmed: unknown;
  /** What was chosen last, and shows. */
  readonly chosen: unknown;
}

/** They belong to no component, as changes go on after their screen was left. */
const queuesOf = new WeakMap<QueryClient, Map<string, Queue>>();

/**
 * A setting that shows at once. Of several quick changes the last one stays; when that one fails, the value goes back to
 * what the service confirmed last.
 */
export function useInstantSetting<Data, Value>({
  queryKey,
  name,
  get,
  set,
  send,
  onBack,
}: InstantSetting<Data, Value>) {
  const queries = useQueryClient();
  const ofAnswer = ["instant-setting", queryKey];
  const mutationKey = [...ofAnswer, name];
  const id = JSON.stringify(mutationKey);
  const queues = queuesOf.get(queries) ?? new Map<string, Queue>();
  queuesOf.set(queries, queues);
  // The change whose callback asks this is still counted itself.
  const isOnlyChange = (key: QueryKey) => queries.isMutating({ mutationKey: key }) === 1;
  const show = (value: unknown) =>
    value !== undefined && queries.setQueryData<Data>(queryKey, (data) => data && set(data, value as Value));

  const { mutate, variables, isSuccess, error } = useMutation({
    mutationKey,
    scope: { id },
    mutationFn: ({ value }: Change<Value>) => send(value),
    async onMutate({ value }) {
      const data = queries.getQueryData<Data>(queryKey);
      const { confirmed } = queues.get(id) ?? { confirmed: data && get(data) };
      queues.set(id, { confirmed, chosen: value });
      show(value);
      // A read that is under way would bring the old value back. Cancelling it does so too, hence the choice is shown
      // again.
      await queries.cancelQueries({ queryKey });
      show(queues.get(id)?.chosen);
    },
    onSuccess(_answer, { value, onSaved }) {
      queues.set(id, { chosen: value, ...queues.get(id), confirmed: value });
      onSaved?.();
    },
    onError(reason) {
      if (!isOnlyChange(mutationKey)) return;
      show(queues.get(id)?.confirmed);
      onBack?.(reason);
    },
    onSettled() {
      if (isOnlyChange(mutationKey)) queues.delete(id);
      if (isOnlyChange(ofAnswer)) void queries.invalidateQueries({ queryKey });
    },
  });
  const isSaving = useIsMutating({ mutationKey }) > 0;
  const data = queries.getQueryData<Data>(queryKey);
  // When the answer never came, the value itself tells whether it changed.
  const isThere = !!error && !!data && hashKey([get(data)]) === hashKey([variables.value]);
  return {
    change: (value: Value, onSaved?: () => void) => mutate({ value, onSaved }),
    isSaving,
    isSaved: isSuccess && !isSaving,
    error: isThere ? null : error,
  };
}
