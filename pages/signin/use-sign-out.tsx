import { useQueryClient } from "@tanstack/react-query";
import { useNavigate } from "@tanstack/react-router";
import { sessionQuery } from "~/pages/api/queries.ts";
import { type Leaving, useLeaving } from "~/pages/ui/use-leaving.tsx";
import { signOut } from "./sign-out.ts";

export interface SignOutAction extends Omit<Leaving, "leave" | "retry"> {
  readonly signOut: () => void;
}

interface SignOutOptions {
  readonly onDone?: (() => void) | undefined;
  /** Hears of a failure, also when what shows the error is gone. */
  readonly onError?: (error: unknown) => void;
  /** The address to sign in with next. */
  readonly email?: string | undefined;
}

const signOutTexts = {
  title: "Sign out without saving?",
  description: "What you haven’t saved is discarded once someone else signs in here.",
  action: "Sign out",
  cancel: "Keep editing",
  leaver: "person",
} as const;

/** The way out for every screen that offers it. */
export function useSignOut({ onDone, onError, email }: SignOutOptions = {}): SignOutAction {
  const queries = useQueryClient();
  const navigate = useNavigate();
  const { leave, isPending, error, question } = useLeaving(signOutTexts);
  const goToSignIn = () => {
    queries.clear();
    onDone?.();
    return navigate({ to: "/login", search: email ? { email } : {} });
  };
  const end = async () => {
    try {
      await signOut();
    } catch (failure) {
      // The answer may be all that got lost.
      void queries.invalidateQueries({ queryKey: sessionQuery.queryKey });
      onError?.(failure);
      throw failure;
    }
  };
  return { signOut: () => leave(end, goToSignIn), isPending, error, question };
}
