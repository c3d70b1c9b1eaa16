import { useQuery } from "@tanstack/react-query";
import { getRouteApi } from "@tanstack/react-router";
import type { GetAuthorizationRequestResponse } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { authClient } from "~/pages/api/clients/auth.ts";
import { isFinalError, isResourceExhausted } from "~/pages/api/errors.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { EntryPage, EntryScreen } from "~/pages/ui/entry-screen.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { AuthGate } from "../auth-gate.tsx";
import { AuthLoadingScreen } from "../entry-states.tsx";
import { isolate } from "../invitation/texts.ts";
import { authorizationErrorText } from "./authorization-error.ts";
import { type AuthorizationParams, authorizationParams } from "./authorization-params.ts";
import { ConsentChoice } from "./consent-choice.tsx";
import { isReturnAddress } from "./return-address.ts";
import { ReturnLink } from "./return-link.tsx";

const route = getRouteApi("/oauth/authorize");
const mostRetries = 3;

/** Where a person lets an outside program into their account, or refuses it. */
export function OauthAuthorizePage() {
  return (
    <AuthGate personal>
      <Consent />
    </AuthGate>
  );
}

function Consent() {
  const { query = "" } = route.useSearch();
  const params = authorizationParams(query);
  const request = useQuery({
    queryKey: queryKeys.authorizationRequest(params),
    queryFn: ({ signal }) => authClient.getAuthorizationRequest({ params }, { signal }),
    staleTime: Infinity,
    retry: (failures, error) => failures < mostRetries && !isFinalError(error) && !isResourceExhausted(error),
  });
  if (request.data) return <ConsentCard params={params} request={request.data} />;
  // A request that came too often is tried again by itself, and the person is told when.
  const error = isResourceExhausted(request.failureReason) ? request.failureReason : request.error;
  if (!error) return <AuthLoadingScreen />;
  const mayRetry = !isFinalError(error) && !isResourceExhausted(error);
  return (
    <EntryPage>
      <ErrorNotice
        variant="page"
        retry={mayRetry ? () => request.refetch() : undefined}
        retrying={request.isFetching}
      >
        {authorizationErrorText(error)}
      </ErrorNotice>
    </EntryPage>
  );
}

interface ConsentCardProps {
  readonly params: AuthorizationParams;
  readonly request: GetAuthorizationRequestResponse;
}

function ConsentCard({ params, request }: ConsentCardProps) {
  const { refusal, clientHost, redirectHost } = request;
  const client = isolate(request.clientName);
  const way = `Return to ${redirectHost ? isolate(redirectHost) : "the app"}`;
  const isUnsafe = !!params.redirectUri && !isReturnAddress(params.redirectUri);
  if (refusal || isUnsafe)
    return (
      <EntryScreen title={`${client} can’t connect`} text={isolate(clientHost)}>
        <p className="text-sm">
          {refusal?.description ?? "It asks to return to an address that isn’t safe."}
        </p>
        {refusal && <ReturnLink href={refusal.returnUri}>{way}</ReturnLink>}
      </EntryScreen>
    );
  return (
    <EntryScreen title={`Connect ${client}`} text={isolate(clientHost)}>
      <ConsentChoice params={params} request={request} client={client} way={way} />
    </EntryScreen>
  );
}
