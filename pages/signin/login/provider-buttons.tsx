/*
 * Renders a button for each provider that is switched on and tells how the one attempt they share
 * is going. A click hands the provider to attempt.start; once it comes back as attempt.provider,
 * its button turns pending and the line with Cancel appears. An error stands outside that block,
 * so it shows even when neither provider is offered.
 */
import { SignInProvider } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { Badge } from "~/pages/ui/badge.tsx";
import { Button } from "~/pages/ui/button.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { AppleIcon, GoogleIcon, iconSize } from "~/pages/ui/icons.tsx";
import { useLastSignInMethod } from "../sign-in-method.ts";
import { type BrowserSignIn, signInProviderKey } from "./use-browser-sign-in.ts";

interface Props {
  readonly google: boolean;
  readonly apple: boolean;
  /**
   * Shared by both buttons, so starting one provider takes the pending state away from the other.
   */
  readonly attempt: BrowserSignIn;
}

/** The ways to sign in that lead through the system's browser, as far as the service offers them. */
export function ProviderButtons({ google, apple, attempt }: Props) {
  // An undefined provider means that no attempt is running, and only then is the canceled text
  // shown.
  const { provider, canceled, error } = attempt;
  return (
    <>
      {error && <ErrorNotice variant="banner" error={error} />}
      {(google || apple) && (
        <div className="flex flex-col gap-3">
          {google && <ProviderButton provider={SignInProvider.GOOGLE} attempt={attempt} />}
          {apple && <ProviderButton provider={SignInProvider.APPLE} attempt={attempt} />}
          {provider !== undefined && (
            <p className="flex items-center justify-center gap-2 text-sm text-fg-secondary">
              Finish signing in with {names[signInProviderKey(provider)]} in your browser.
              <Button variant="link" size="sm" onClick={attempt.cancel}>
                Cancel
              </Button>
            </p>
          )}
          {provider === undefined && canceled && (
            <p className="text-center text-sm text-fg-secondary">{canceled}</p>
          )}
          <p className="flex items-center gap-3 pt-3 text-xs text-fg-tertiary before:h-px before:flex-1 before:bg-line-subtle after:h-px after:flex-1 after:bg-line-subtle">
            OR
          </p>
        </div>
      )}
    </>
  );
}

/**
 * Keyed by what signInProviderKey returns. The components above it read it only when they render,
 * by which time the module has set it.
 */
const names = { google: "Google", apple: "Apple" } as const;

interface ButtonProps {
  readonly provider: SignInProvider;
  readonly attempt: Props["attempt"];
}

function ProviderButton({ provider, attempt }: ButtonProps) {
  // There are just two keys, so a provider other than APPLE gets Google's name, mark and white
  // button.
  const key = signInProviderKey(provider);
  const isLastUsed = useLastSignInMethod() === key;
  const Mark = key === "apple" ? AppleIcon : GoogleIcon;
  return (
    <Button
      variant={key === "google" ? "white" : "secondary"}
      size="lg"
      className="relative w-full"
      pending={attempt.provider === provider}
      onClick={() => attempt.start(provider)}
    >
      <Mark size={iconSize.md} aria-hidden />
      Continue with {names[key]}
      {isLastUsed && <LastUsed />}
    </Button>
  );
}

/** Marks the way that last signed somebody in here. */
export function LastUsed() {
  return <Badge className="ms-1">Last used</Badge>;
}
