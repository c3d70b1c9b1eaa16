/*
 * Finishes a connection from the attempt and ticket in the address, then steps back to where the
 * person was. An effect starts each attempt once, and the mutation's state chooses which heading
 * is shown. Since a call can end after the address has changed, its handlers compare their own
 * attempt with the current address before they move the person.
 */
import { useMutation } from "@tanstack/react-query";
import { getRouteApi, Link, useNavigate, useRouter } from "@tanstack/react-router";
import { useEffect, useEffectEvent, useRef } from "react";
import { connectionClient } from "~/pages/api/clients/connection.ts";
import { isNotFound } from "~/pages/api/errors.ts";
import { doOnce } from "~/pages/api/repeat.ts";
import { Button } from "~/pages/ui/button.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { NarrowPage } from "~/pages/ui/narrow-page.tsx";
import { PageHeading } from "~/pages/ui/page-pieces.tsx";
import { AuthGate } from "../auth-gate.tsx";

const route = getRouteApi("/connections/finish");

/** Ends the connection to an outside account that the person began in the app. */
export function ConnectionsFinishPage() {
  return (
    <AuthGate personal>
      <ConnectionsFinish />
    </AuthGate>
  );
}

function ConnectionsFinish() {
  const { attempt = "", ticket = "" } = route.useSearch();
  const navigate = useNavigate();
  const router = useRouter();
  // Either value missing means that nothing is sent, and the page says that the link is
  // incomplete.
  const canFinish = !!attempt && !!ticket;
  /** Meanwhile the person may have left the page, or allowed another account, which shows here too. */
  const isStillHere = (attemptId: string) => {
    // Read from the router when the call ends, not from the render that began it, whose search
    // values may be old by then.
    const { pathname, search } = router.latestLocation;
    return pathname === "/connections/finish" && search.attempt === attemptId;
  };
  // The handlers belong to the mutation's options, so they run for each call. Handlers given to
  // mutate would be dropped for an earlier call once a later one starts.
  const finish = useMutation({
    mutationFn: (request: { readonly attemptId: string; readonly ticket: string }) =>
      doOnce(`connect ${request.attemptId}`, () => connectionClient.finishConnection(request), isNotFound),
    onSuccess: (_, { attemptId }) => {
      if (isStillHere(attemptId)) router.history.back();
    },
    // Emptying the search makes canFinish false, which removes the retry. The mutation stays
    // failed, so its error remains on show instead of the text for an incomplete link.
    onError: (error, { attemptId }) => {
      // A spent ticket is of no further use, and must not be tried again.
      if (isNotFound(error) && isStillHere(attemptId))
        void navigate({ to: "/connections/finish", search: {}, replace: true });
    },
  });
  // Outlives renders without causing any, and stops a repeated effect from sending an attempt
  // twice. The retry button calls mutate directly and so passes it by.
  const begun = useRef(new Set<string>());
  // Reads the latest ticket and mutation without making them dependencies of the effect.
  const finishOnce = useEffectEvent((attemptId: string) => {
    if (begun.current.has(attemptId)) return;
    begun.current.add(attemptId);
    finish.mutate({ attemptId, ticket });
  });
  useEffect(() => {
    if (canFinish) finishOnce(attempt);
  }, [canFinish, attempt]);

  // The idle part covers the first render, before the effect has started the call.
  const isFinishing = finish.isPending || (finish.isIdle && canFinish);
  return (
    <NarrowPage>
      {finish.isSuccess && (
        <PageHeading
          title={`${finish.data?.connection?.providerName || "Your account"} is connected`}
          description="You can close this page and go back to Zumo."
        />
      )}
      {finish.isError && (
        <PageHeading
          title="Not connected"
          description={
            <ErrorNotice
              error={finish.error}
              retry={canFinish ? () => finish.mutate({ attemptId: attempt, ticket }) : undefined}
            />
          }
        />
      )}
      {finish.isIdle && !canFinish && (
        <PageHeading
          title="Not connected"
          description="This link is missing its sign-in. Try connecting again from Zumo."
        />
      )}
      {isFinishing && <PageHeading title="Finishing your connection" description="This takes a moment." />}
      <Button round pending={isFinishing} render={<Link to="/" />}>
        Go to Zumo
      </Button>
    </NarrowPage>
  );
}
