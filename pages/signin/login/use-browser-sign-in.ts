/*
 * Runs a sign-in in the system's browser as a mutation and turns its state into what the buttons
 * show. Starting marks the provider as pending and waits for the call; success goes to onSignedIn,
 * and failure takes the mark back. A call that ends with Code.Canceled is told as canceled and not
 * as an error.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { useMutation } from "@tanstack/react-query";
import { useEffect, useRef } from "react";
import { SignInProvider } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { signInClient } from "~/pages/api/clients/sign-in.ts";
import { clearSignInPending, markSignInPending } from "../sign-in-method.ts";

export interface BrowserSignIn {
  /** The one whose page is open in the browser. */
  readonly provider: SignInProvider | undefined;
  /** What is told of an attempt that was called off. */
  readonly canceled: string | undefined;
  readonly error: Error | null | undefined;
  readonly start: (provider: SignInProvider) => void;
  readonly cancel: () => void;
}

/** Signing in with Google or Apple in the system's browser; one attempt at a time. */
export function useBrowserSignIn(onSignedIn: () => void): BrowserSignIn {
  const running = useRef<AbortController>(undefined);
  const attempt = useMutation({
    mutationFn: (provider: SignInProvider) => {
      // A new mutation doesn't stop the one before it, so the old call is aborted while its
      // controller is still at hand.
      running.current?.abort();
      const controller = new AbortController();
      running.current = controller;
      markSignInPending(signInProviderKey(provider));
      return signInClient.signInInBrowser({ provider }, { signal: controller.signal });
    },
    onSuccess: onSignedIn,
    // The provider is the one this call began with: an aborted Google call can fail after Apple
    // was marked.
    onError: (_, provider) => clearSignInPending(signInProviderKey(provider)),
  });
  // The ref is read on unmount, so the latest call is the one aborted.
  useEffect(() => () => running.current?.abort(), []);
  const isCanceled = attempt.error instanceof ConnectError && attempt.error.code === Code.Canceled;
  return {
    provider: attempt.isPending ? attempt.variables : undefined,
    canceled: isCanceled ? (attempt.error as ConnectError).rawMessage : undefined,
    error: isCanceled ? undefined : attempt.error,
    start: attempt.mutate,
    cancel: () => {
      running.current?.abort();
      // Lets go of the aborted call, so its error doesn't appear as a text.
      attempt.reset();
      clearSignInPending();
    },
  };
}

export function signInProviderKey(provider: SignInProvider): "apple" | "google" {
  return provider === SignInProvider.APPLE ? "apple" : "google";
}
