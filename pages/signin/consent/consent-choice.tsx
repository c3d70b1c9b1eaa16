import { useMutation, useQuery } from "@tanstack/react-query";
import { useLocation } from "@tanstack/react-router";
import { useState } from "react";
import type { GetAuthorizationRequestResponse } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { authClient } from "~/pages/api/clients/auth.ts";
import { sessionQuery } from "~/pages/api/queries.ts";
import { rememberPendingLink } from "~/pages/base/pending-links.ts";
import { Button } from "~/pages/ui/button.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { Select } from "~/pages/ui/select.tsx";
import { isolate } from "../invitation/texts.ts";
import { useSignOut } from "../use-sign-out.tsx";
import { authorizationErrorText } from "./authorization-error.ts";
import type { AuthorizationParams } from "./authorization-params.ts";
import { isReturnAddress } from "./return-address.ts";
import { ReturnLink } from "./return-link.tsx";
import { useSettledFocus } from "./settled-focus.ts";

interface ConsentChoiceProps {
  readonly params: AuthorizationParams;
  readonly request: GetAuthorizationRequestResponse;
  readonly client: string;
  readonly way: string;
}

/** What the program may do, for which organization, and the person's answer. */
export function ConsentChoice({ params, request, client, way }: ConsentChoiceProps) {
  const { organizations, clientHost, redirectHost } = request;
  const [picked, setPicked] = useState("");
  const organization = organizations.find(({ id }) => id === picked) ?? organizations[0];
  const isSettled = useSettledFocus(true);
  const goBack = ({ redirectUri }: { readonly redirectUri: string }) => {
    if (isReturnAddress(redirectUri)) window.location.assign(redirectUri);
  };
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
