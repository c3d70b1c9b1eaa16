import { useMutation, useQuery, useQueryClient } from "@tanstack/react-query";
import { type ReactNode, useEffect, useEffectEvent, useState } from "react";
import type { GetSessionResponse } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { sessionQuery } from "~/pages/api/queries.ts";
import { hasUnsavedWork, type Leaver } from "~/pages/base/unsaved-work.ts";
import { ConfirmDialog } from "./confirm-dialog.tsx";

/** What the question says. */
interface LeavingTexts {
  readonly title: string;
  readonly description: string;
  readonly action: string;
  readonly cancel?: string;
  /** The document, unless the person goes, too. */
  readonly leaver?: Leaver;
}

export interface Leaving {
  /**
   * Asks whether what isn't saved may go, changes the service, and then loads what comes next. Until the service has
   * changed, everything stays as it is and guarded.
   */
  readonly leave: <Result>(change: () => Promise<Result>, load: (result: Result) => unknown) => void;
  /** The same to a place that the session names: when the answer to the change got lost, the session tells of it. */
  readonly switchTo: (
    isThere: (session: GetSessionResponse) => boolean,
    change: () => Promise<unknown>,
    load: () => unknown,
  ) => void;
  /** Does again what failed; the person has agreed to it already. */
  readonly retry: () => void;
  /** From the person's word on until the next page is there. */
  readonly isPending: boolean;
  readonly error: unknown;
  /** Stands beside whatever leaves, or inside its dialog. */
  readonly question: ReactNode;
}

interface Step {
  readonly run: () => Promise<unknown>;
  readonly isThere?: (session: GetSessionResponse) => boolean;
  /** What is left to do once the person is there. */
  readonly load?: () => Promise<unknown>;
}

/** The app opens again in another organization. */
export const toOtherOrganization: LeavingTexts = {
  title: "Leave without saving?",
  description: "Zumo opens again in the other organization, and your unsaved changes are lost.",
  action: "Leave",
};

/** The one way out of what a person works in: ask, then change, then load. Without texts nothing can be lost on it. */
export function useLeaving(texts: LeavingTexts | undefined, onStay?: () => void): Leaving {
  const [waiting, setWaiting] = useState<Step>();
  const queries = useQueryClient();
  const { mutate, variables, isPending, error } = useMutation({
    mutationFn: ({ run }: Step) => run(),
    // The service may have changed and its answer got lost: it says which organization is open.
    onError: () => queries.invalidateQueries({ queryKey: sessionQuery.queryKey }),
  });
  const { data: session } = useQuery({ ...sessionQuery, enabled: false });
  const hasArrived = !!error && !!session && !!variables?.isThere?.(session);
  const goOn = useEffectEvent(() => variables?.load && mutate({ run: variables.load }));
  useEffect(() => {
    if (hasArrived) goOn();
  }, [hasArrived]);

  const begin = (step: Step): void => {
    if (texts && hasUnsavedWork(texts.leaver)) setWaiting(step);
    else mutate(step);
  };
  return {
    leave: (change, load) => begin({ run: async () => load(await change()) }),
    switchTo: (isThere, change, load) =>
      begin({ run: () => change().then(() => load()), isThere, load: async () => load() }),
    retry: () => {
      if (variables) mutate(variables);
    },
    isPending,
    error,
    question: texts && (
      <ConfirmDialog
        {...texts}
        open={waiting !== undefined}
        onOpenChange={() => {
          setWaiting(undefined);
          onStay?.();
        }}
        onConfirm={() => {
          setWaiting(undefined);
          if (waiting) mutate(waiting);
        }}
      />
    ),
  };
}
