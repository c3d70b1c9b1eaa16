import {
  type MutationCache,
  type MutationState,
  notifyManager,
  type QueryClient,
  useQueryClient,
} from "@tanstack/react-query";
import { useCallback, useState, useSyncExternalStore } from "react";

/** What a request changes or answers, such as one question. */
type Subject = readonly [kind: string, id: string];

interface Request<Input, Answer> {
  readonly about: Subject;
  readonly send: (input: Input) => Promise<Answer>;
}

/** The newest request about a subject. */
export interface SentRequest<Input, Answer = unknown> {
  /** What is on its way, or has arrived. */
  readonly sent: Input | undefined;
  readonly answer: Answer | undefined;
  readonly isPending: boolean;
  readonly isSuccess: boolean;
  readonly error: unknown;
}

/**
 * A request that is known by its subject. Whatever shows that subject shows the same, also when it is drawn anew while
 * the request is on its way, and no second one begins meanwhile.
 */
export function useRequest<Input = void, Answer = unknown>(request: Request<Input, Answer>) {
  const cache = useQueryClient();
  const [kind, id] = request.about;
  const sent = useSentRequests<Input, Answer>(kind);
  return { ...sent(id), start: (input: Input) => startRequest(cache, request, input) };
}

/** Tells of every subject of one kind what was sent about it. */
export function useSentRequests<Input, Answer>(kind: string): (id: string) => SentRequest<Input, Answer> {
  const requests = useQueryClient().getMutationCache();
  const [newest] = useState(() => newestOf(requests, kind));
  const states = useSyncExternalStore(newest.subscribe, newest.read, newest.read);
  return useCallback(
    (id) => {
      const { status, variables, data, error } = states.get(id) ?? {};
      return {
        sent: status === "error" ? undefined : (variables as Input | undefined),
        answer: data as Answer | undefined,
        isPending: status === "pending",
        isSuccess: status === "success",
        error,
      };
    },
    [states],
  );
}

/** Settles with whether the request has arrived. Nothing is sent while another one about the same is on its way. */
export async function startRequest<Input, Answer>(
  cache: QueryClient,
  { about, send }: Request<Input, Answer>,
  input: Input,
): Promise<boolean> {
  if (cache.isMutating({ mutationKey: about, exact: true }) > 0) return false;
  const request = cache.getMutationCache().build(cache, { mutationKey: about, mutationFn: send });
  return request.execute(input).then(
    () => true,
    () => false,
  );
}

type States = ReadonlyMap<unknown, MutationState>;

/** Gives the same map again for as long as none of its requests has changed. */
function newestOf(requests: MutationCache, kind: string) {
  let known: States = new Map();
  return {
    subscribe: (tell: () => void) => requests.subscribe(notifyManager.batchCalls(tell)),
    read: (): States => {
      const found: States = new Map(
        requests
          .findAll({ mutationKey: [kind] })
          .map(({ options, state }) => [options.mutationKey?.[1], state]),
      );
      const isSame = found.size === known.size && [...found].every(([id, state]) => known.get(id) === state);
      if (!isSame) known = found;
      return known;
    },
  };
}
