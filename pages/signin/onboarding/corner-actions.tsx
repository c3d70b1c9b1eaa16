/*
 * Offers signing out at any time and, against the staging API, skipping the onboarding. Both
 * report into one error notice, and each is disabled while the other runs. The empty span is
 * handed to the caller through `hold`, so that the current step can put its own actions beside
 * these.
 */
import { useIsMutating, useMutation, useQueryClient } from "@tanstack/react-query";
import type { ReactNode } from "react";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { refetchBehindSession } from "~/pages/api/refetch-all.ts";
import { isStagingApi } from "~/pages/platform/media.ts";
import { Button } from "~/pages/ui/button.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { useSignOut } from "../use-sign-out.tsx";

interface OnboardingCornerActionsProps {
  /** Takes the place for actions of the current step. */
  readonly hold: (slot: HTMLElement | null) => void;
  /** Completes the onboarding with what is usual. */
  readonly skip: () => Promise<unknown>;
  readonly leave: () => Promise<void>;
}

/** The ways out of the onboarding. */
export function OnboardingCornerActions({ hold, skip, leave }: OnboardingCornerActionsProps): ReactNode {
  const queries = useQueryClient();
  const out = useSignOut();
  const mutationKey = queryKeys.completeOnboarding();
  // Counts each running mutation under this key, wherever it was started, so that skipping is also
  // disabled while the onboarding is being completed elsewhere.
  const isCompleting = useIsMutating({ mutationKey }) > 0;
  const skipping = useMutation({
    mutationKey,
    mutationFn: skip,
    // The fresh data has to be there before the page is left. Since both steps are awaited, the
    // button stays pending until the end, and a failure in either shows as the error of skipping.
    async onSuccess() {
      await refetchBehindSession(queries);
      await leave();
    },
  });
  const error = skipping.error ?? out.error;
  return (
    <div className="flex flex-col items-end gap-2">
      <div className="flex items-center gap-1">
        <span ref={hold} />
        {isStagingApi() && (
          <Button
            variant="dim"
            size="sm"
            pending={skipping.isPending}
            disabled={out.isPending || isCompleting}
            onClick={() => skipping.mutate()}
          >
            Skip onboarding
          </Button>
        )}
        <Button
          variant="ghost"
          size="sm"
          pending={out.isPending}
          disabled={skipping.isPending}
          onClick={out.signOut}
        >
          Sign out
        </Button>
        {out.question}
      </div>
      {!!error && <ErrorNotice variant="notice" error={error} />}
    </div>
  );
}
