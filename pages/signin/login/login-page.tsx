import { useQueryClient } from "@tanstack/react-query";
import { getRouteApi, useNavigate } from "@tanstack/react-router";
import { useEffect, useEffectEvent } from "react";
import type { GetSessionResponse } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { errorMessage } from "~/pages/api/errors.ts";
import { organizationsQuery, workspacesQuery } from "~/pages/api/queries.ts";
import { reloadForNewBuild } from "~/pages/base/new-build.ts";
import { readOpenOrganization } from "~/pages/base/open-organization.ts";
import { useRedirect } from "~/pages/base/use-lead-on.ts";
import { EntryScreen } from "~/pages/ui/entry-screen.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { loadedLater } from "~/pages/ui/loaded-later.tsx";
import { useEagerSession } from "../eager-session.ts";
import { AuthLoadingScreen, useOutageScreen, WaitingScreen } from "../entry-states.tsx";
import { clearSignInPending } from "../sign-in-method.ts";
import { EmailForm } from "./email-form.tsx";
import { ProviderButtons } from "./provider-buttons.tsx";
import { keepSentCode } from "./sent-code.ts";
import { signInDescription, signInErrorTexts } from "./texts.ts";
import { useBrowserSignIn } from "./use-browser-sign-in.ts";
import { useEmailSignIn } from "./use-email-sign-in.ts";

const DriveSignOutStatus = loadedLater(
  async () => (await import("./drive-sign-out-status.tsx")).DriveSignOutStatus,
);

const route = getRouteApi("/login");

/** Signs a person in, by a code sent to their address or through Google or Apple in the browser. */
export function LoginPage() {
  const session = useEagerSession();
  const isSignedIn = !!session.data?.user;
  const queries = useQueryClient();
  useEffect(() => {
    // Who had an organization open is most likely still signed in, and needs both lists next.
    if (!readOpenOrganization()) return;
    void queries.prefetchQuery(organizationsQuery);
    void queries.prefetchQuery(workspacesQuery);
  }, [queries]);
  useRedirect(isSignedIn ? "/workspaces" : undefined);
  const outage = useOutageScreen(session);
  if (isSignedIn) return <AuthLoadingScreen />;
  // Once it is there, the form stays through every further attempt, with what was typed into it.
  if (session.data) return <SignIn session={session.data} />;
  if (outage) return outage;
  // Most people who start without a network are signed in, and have nothing to do but wait.
  return session.isFetched ? (
    <WaitingScreen title={errorMessage(session.error)} status="Trying again…" />
  ) : (
    <AuthLoadingScreen />
  );
}

function SignIn({ session }: { readonly session: GetSessionResponse }) {
  const { error: earlierError, email: givenAddress } = route.useSearch();
  const navigate = useNavigate();
  const queries = useQueryClient();
  // Nothing of an earlier session may be left for this one.
  const enter = () => {
    keepSentCode(undefined);
    queries.clear();
    void navigate({ to: "/workspaces" });
  };
  const byEmail = useEmailSignIn(givenAddress ?? "", enter);
  const byBrowser = useBrowserSignIn(enter);

  useEffect(() => void performance.mark("sign-in:usable"), []);
  useEffect(() => {
    if (earlierError) clearSignInPending();
  }, [earlierError]);

  // Only this page's own reload asks for a code unbidden; any other link merely fills the field.
  const arrive = useEffectEvent((address: string) => {
    if (document.referrer.startsWith(new URL("/login", window.location.origin).href))
      byEmail.requestCode(address.trim().toLowerCase());
    void navigate({ to: "/login", search: earlierError ? { error: earlierError } : {}, replace: true });
  });
  useEffect(() => {
    if (givenAddress) arrive(givenAddress);
  }, [givenAddress]);

  const submit = () => {
    if (byEmail.step === "code") return byEmail.verify();
    byBrowser.cancel();
    const isReloading = reloadForNewBuild(`/login?email=${encodeURIComponent(byEmail.email)}`);
    return isReloading ? undefined : byEmail.requestCode();
  };

  const isSignUpOpen = session.signupOpen;
  return (
    <EntryScreen
      title={byEmail.step === "email" ? "Welcome to Zumo" : "Check your inbox"}
      text={signInDescription(byEmail.step, byEmail.address, isSignUpOpen)}
    >
      <DriveSignOutStatus />
      {earlierError === "canceled" && (
        <p className="text-center text-sm text-fg-secondary">Sign-in was canceled.</p>
      )}
      {earlierError && earlierError !== "canceled" && (
        <ErrorNotice variant="banner">{signInErrorTexts[earlierError]}</ErrorNotice>
      )}
      {byEmail.step === "email" && (
        <ProviderButtons
          google={session.nativeGoogleEnabled}
          apple={session.nativeAppleEnabled}
          attempt={byBrowser}
        />
      )}
      <EmailForm signIn={byEmail} isSignUpOpen={isSignUpOpen} onSubmit={submit} />
      {!isSignUpOpen && (
        <p className="text-center text-xs text-fg-tertiary">
          Zumo is currently invitation-only.
          <br />
          Ask an organization admin for an invitation.
        </p>
      )}
    </EntryScreen>
  );
}
