import { useMutation } from "@tanstack/react-query";
import { getRouteApi, Link, useNavigate, useRouter } from "@tanstack/react-router";
import { useEffect, useEffectEvent } from "react";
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
  const { history } = useRouter();
  const canFinish = !!attempt && !!ticket;
  const finish = useMutation({
    mutationFn: () =>
      doOnce(
        `connect ${attempt}`,
        () => connectionClient.finishConnection({ attemptId: attempt, ticket }),
        isNotFound,
      ),
    onSuccess: () => history.back(),
    onError: (error) => {
      // A spent ticket is of no further use, and must not be tried again.
      if (isNotFound(error)) void navigate({ to: "/connections/finish", search: {}, replace: true });
    },
  });
  const finishOnce = useEffectEvent(() => {
    if (finish.isIdle) finish.mutate();
  });
  useEffect(() => {
    if (canFinish) finishOnce();
  }, [canFinish]);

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
            <ErrorNotice error={finish.error} retry={canFinish ? () => finish.mutate() : undefined} />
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
