import { useMutation } from "@tanstack/react-query";
import { type ReactNode, useState } from "react";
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
  /** Does again what failed; the person has agreed to it already. */
  readonly retry: () => void;
  /** From the person's word on until the next page is there. */
  readonly isPending: boolean;
  readonly error: unknown;
  /** Stands beside whatever leaves, or inside its dialog. */
  readonly question: ReactNode;
}

type Step = () => Promise<unknown>;

/** The app opens again in another organization. */
export const toOtherOrganization: LeavingTexts = {
  title: "Leave without saving?",
  description: "Zumo opens again in the other organization, and your unsaved changes are lost.",
  action: "Leave",
};

/** The one way out of what a person works in: ask, then change, then load. Without texts nothing can be lost on it. */
export function useLeaving(texts: LeavingTexts | undefined, onStay?: () => void): Leaving {
  const [waiting, setWaiting] = useState<Step>();
  const { mutate, variables, isPending, error } = useMutation({ mutationFn: (step: Step) => step() });
  return {
    leave: (change, load) => {
      const step = async () => load(await change());
      if (texts && hasUnsavedWork(texts.leaver)) setWaiting(() => step);
      else mutate(step);
    },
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
