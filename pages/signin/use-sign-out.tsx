import { useMutation, useQueryClient } from "@tanstack/react-query";
import { useNavigate } from "@tanstack/react-router";
import { type ReactNode, useState } from "react";
import { hasUnsavedWork } from "~/pages/base/unsaved-work.ts";
import { ConfirmDialog } from "~/pages/ui/confirm-dialog.tsx";
import { signOut } from "./sign-out.ts";

interface SignOutAction {
  readonly signOut: () => void;
  readonly isPending: boolean;
  readonly error: unknown;
  /** Asked first when something isn't saved; stands beside whatever starts the sign-out. */
  readonly question: ReactNode;
}

interface SignOutOptions {
  readonly onDone?: (() => void) | undefined;
  /** The address to sign in with next. */
  readonly email?: string | undefined;
}

/** The way out for every screen that offers it. */
export function useSignOut({ onDone, email }: SignOutOptions = {}): SignOutAction {
  const queries = useQueryClient();
  const navigate = useNavigate();
  const [isAsking, setAsking] = useState(false);
  const { mutate, isPending, error } = useMutation({
    mutationFn: signOut,
    onSuccess: () => {
      queries.clear();
      onDone?.();
      return navigate({ to: "/login", search: email ? { email } : {} });
    },
  });
  return {
    signOut: () => {
      if (hasUnsavedWork()) setAsking(true);
      else mutate();
    },
    isPending,
    error,
    question: (
      <ConfirmDialog
        open={isAsking}
        onOpenChange={setAsking}
        title="Sign out without saving?"
        description="What you haven’t saved is discarded once someone else signs in here."
        action="Sign out"
        cancel="Keep editing"
        onConfirm={() => {
          setAsking(false);
          mutate();
        }}
      />
    ),
  };
}
