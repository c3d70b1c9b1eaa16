import { useMutation, useQuery } from "@tanstack/react-query";
import { getRouteApi, useLocation } from "@tanstack/react-router";
import { type ReactNode, useState } from "react";
import type { GetAuthorizationRequestResponse } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import {
  errorMessage,
  isFinalError,
  isResourceExhausted,
  resourceExhaustedRetryAfter,
} from "~/pages/api/errors.ts";
import { sessionQuery } from "~/pages/api/queries.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { authClient } from "~/pages/api/start-clients.ts";
import { rememberPendingLink } from "~/pages/base/pending-links.ts";
import { Button, buttonVariants } from "~/pages/ui/button.tsx";
import { EntryPage, EntryScreen } from "~/pages/ui/entry-screen.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { formatMinutesFromNow } from "~/pages/ui/format.ts";
import { Select } from "~/pages/ui/select.tsx";
import { AuthGate } from "../auth-gate.tsx";
import { AuthLoadingScreen } from "../entry-states.tsx";
import { isolate } from "../invitation/texts.ts";
import { useSignOut } from "../use-sign-out.tsx";
import { type AuthorizationParams, authorizationParams } from "./authorization-params.ts";
import { useSettledFocus } from "./settled-focus.ts";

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
  if (!request.error) return <AuthLoadingScreen />;
  const mayRetry = !isFinalError(request.error) && !isResourceExhausted(request.error);
  return (
    <EntryPage>
      <ErrorNotice
        variant="page"
        retry={mayRetry ? () => request.refetch() : undefined}
        retrying={request.isFetching}
      >
        {authorizationErrorText(request.error)}
      </ErrorNotice>
    </EntryPage>
  );
}

function authorizationErrorText(error: unknown): string {
  const seconds = resourceExhaustedRetryAfter(error);
  return seconds ? `Too many attempts. Try again ${formatMinutesFromNow(seconds)}.` : errorMessage(error);
}

interface ConsentCardProps {
  readonly params: AuthorizationParams;
  readonly request: GetAuthorizationRequestResponse;
}

function ConsentCard({ params, request }: ConsentCardProps) {
  const { refusal, clientHost, redirectHost } = request;
  const client = isolate(request.clientName);
  const way = `Return to ${redirectHost ? isolate(redirectHost) : "the app"}`;
  if (refusal)
    return (
      <EntryScreen title={`${client} can’t connect`} text={isolate(clientHost)}>
        <p className="text-sm">{refusal.description}</p>
        <ReturnLink href={refusal.returnUri}>{way}</ReturnLink>
      </EntryScreen>
    );
  return (
    <EntryScreen title={`Connect ${client}`} text={isolate(clientHost)}>
      <Choice params={params} request={request} client={client} way={way} />
    </EntryScreen>
  );
}

interface ChoiceProps extends ConsentCardProps {
  readonly client: string;
  readonly way: string;
}

function Choice({ params, request, client, way }: ChoiceProps) {
  const { organizations, clientHost, redirectHost } = request;
  const [picked, setPicked] = useState("");
  const organization = organizations.find(({ id }) => id === picked) ?? organizations[0];
  const isSettled = useSettledFocus(true);
  const goBack = ({ redirectUri }: { readonly redirectUri: string }) => window.location.assign(redirectUri);
  const approve = useMutation({
    mutationFn: (organizationId: string) => authClient.approveAuthorization({ params, organizationId }),
    onSuccess: goBack,
  });
  const deny = useMutation({
    mutationFn: () => authClient.denyAuthorization({ params }),
    onSuccess: goBack,
  });
  const account = useAccount();
  const answered = approve.data ?? deny.data;
  const isBusy = approve.isPending || deny.isPending || !!answered;
  const error = approve.error ?? deny.error ?? account.error;
  const refuse = () => {
    approve.reset();
    deny.mutate();
  };
  const allow = (organizationId: string) => {
    deny.reset();
    approve.mutate(organizationId);
  };
  return (
    <>
      <p className="text-sm">
        {organization
          ? `Allow ${client} to run jobs as you in your Spaces and files. Jobs spend credits from ${isolate(organization.name)}, up to each job’s budget.`
          : "The Zumo API isn’t on for any of your Organizations."}
      </p>
      {organization && organizations.length > 1 && (
        <div className="flex flex-col gap-2">
          <span aria-hidden className="text-row-title">
            Organization
          </span>
          <Select
            aria-label="Organization"
            items={organizations.map(({ id, name }) => ({ value: id, label: name }))}
            value={organization.id}
            onValueChange={setPicked}
            disabled={isBusy}
          />
        </div>
      )}
      {organization && !answered && redirectHost !== clientHost && (
        <p className="text-sm text-fg-secondary">
          You’ll go back to {redirectHost ? isolate(redirectHost) : "the app"} once you choose.
        </p>
      )}
      {!!error && <ErrorNotice variant="banner">{authorizationErrorText(error)}</ErrorNotice>}
      {answered ? (
        <>
          <p role="status" className="text-center text-sm">
            {approve.data ? "Allowed." : "Denied."}
          </p>
          <ReturnLink href={answered.redirectUri}>{way}</ReturnLink>
        </>
      ) : organization ? (
        <div className="grid grid-cols-2 gap-2">
          <Button size="lg" variant="secondary" pending={deny.isPending} disabled={isBusy} onClick={refuse}>
            Deny
          </Button>
          <Button
            size="lg"
            pending={approve.isPending}
            disabled={isBusy || !isSettled}
            onClick={() => allow(organization.id)}
          >
            Allow
          </Button>
        </div>
      ) : (
        <Button size="lg" variant="secondary" pending={deny.isPending} onClick={refuse}>
          {way}
        </Button>
      )}
      <p className="text-center text-xs text-fg-tertiary">
        Signed in as {isolate(account.email)}.{" "}
        <Button variant="link" pending={account.isPending} onClick={account.signOut}>
          Sign out
        </Button>
      </p>
      {account.question}
    </>
  );
}

/** Who answers, and the way to answer as somebody else. */
function useAccount() {
  const { data: email = "" } = useQuery({ ...sessionQuery, select: ({ user }) => user?.email ?? "" });
  const address = useLocation({ select: ({ pathname, searchStr }) => pathname + searchStr });
  return { email, ...useSignOut({ onDone: () => rememberPendingLink(address) }) };
}

function ReturnLink({ href, children }: { readonly href: string; readonly children: ReactNode }) {
  return (
    <a href={href} className={buttonVariants({ variant: "secondary", size: "lg", className: "w-full" })}>
      {children}
    </a>
  );
}
