import {
  type MutationCache,
  type MutationState,
  notifyManager,
  type QueryClient,
  useQueryClient,
} from "@tanstack/react-query";
import { useState, useSyncExternalStore } from "react";

/** What a request changes or answers, such as one question. */
type Subject = readonly [kind: string, id: string];

interface Request<Input, Answer> {
  readonly about: Subject;
  readonly send: (input: Input) => Promise<Answer>;
  /** Hears of a failure, also when nothing shows the subject any more. */
  readonly onError?: (error: unknown, input: Input) => void;
}

/** The newest request about a subject. */
interface SentRequest<Input, Answer = unknown> {
  /** What is on its way, or has arrived. */
  readonly sent: Input | undefined;
  readonly answer: Answer | undefined;
  readonly isPending: boolean;
  readonly isSuccess: boolean;
  readonly error: unknown;
}

const nothing = { sent: undefined, answer: undefined, isPending: false, isSuccess: false, error: null };

/**
 * A request that is known by its subject. Whatever shows that subject shows the same, also when it is drawn anew while
 * the request is on its way, and no second one begins meanwhile.
 */
export function useRequest<Input = void, Answer = unknown>(request: Request<Input, Answer>) {
  const cache = useQueryClient();
  const [kind, id] = request.about;
  const sent: SentRequest<Input, Answer> = useSentRequests<Input, Answer>(kind).get(id) ?? nothing;
  return {
    ...sent,
    start: (input: Input) => startRequest(cache, request, input),
    /** Nothing shows it any more, and another one may begin. */
    forget: () => forgetRequests(cache, request.about),
  };
}

/** All requests of one kind, by the subject’s id. */
export function useSentRequests<Input, Answer = unknown>(
  kind: string,
): ReadonlyMap<string, SentRequest<Input, Answer>> {
  const requests = useQueryClient().getMutationCache();
  const [newest] = useState(() => newestOf<Input, Answer>(requests, kind));
  return useSyncExternalStore(newest.subscribe, newest.read, newest.read);
}

/** Settles with whether the request has arrived. Nothing is sent while another one about the same is on its way. */
export async function startRequest<Input, Answer>(
  cache: QueryClient,
  { about, send, onError }: Request<Input, Answer>,
  input: Input,
): Promise<boolean> {
  if (cache.isMutating({ mutationKey: about, exact: true }) > 0) return false;
  forgetRequests(cache, about);
  // What became of it shows for as long as its subject does, however long that is.
  const options = { mutationKey: about, mutationFn: send, gcTime: Infinity, ...(onError && { onError }) };
  const request = cache.getMutationCache().build(cache, options);
  return request.execute(input).then(
    () => true,
    () => false,
  );
}

function forgetRequests(cache: QueryClient, about: Subject): void {
  const requests = cache.getMutationCache();
  for (const request of requests.findAll({ mutationKey: about, exact: true })) requests.remove(request);
}

/** Gives the same map again for as long as no request has changed. */
function newestOf<Input, Answer>(requests: MutationCache, kind: string) {
  let states: readonly MutationState[] = [];
  let known: ReadonlyMap<string, SentRequest<Input, Answer>> = new Map();
  return {
    subscribe: (tell: () => void) => requests.subscribe(notifyManager.batchCalls(tell)),
    read: () => {
      const all = requests.findAll({ mutationKey: [kind] });
      if (all.length === states.length && all.every(({ state }, index) => state === states[index]))
        return known;
      states = all.map(({ state }) => state);
      known = new Map(
        all.map(({ options, state: { status, variables, data, error } }) => [
          String(options.mutationKey?.[1]),
          {
            sent: status === "error" ? undefined : (variables as Input | undefined),
            answer: data as Answer | undefined,
            isPending: status === "pending",
            isSuccess: status === "success",
            error,
          },
        ]),
      );
      return known;
    },
  };
}
