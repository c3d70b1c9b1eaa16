import { useMutation } from "@tanstack/react-query";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { authClient } from "~/pages/api/clients/auth.ts";
import { resourceExhaustedRetryAfter } from "~/pages/api/errors.ts";
import { noticeLoss, repeatWhileOnline } from "~/pages/api/repeat.ts";
import { keepPendingLink } from "~/pages/base/pending-links.ts";
import { clearSignInPending, markSignInPending } from "../sign-in-method.ts";
import { keepSentCode, readSentCode } from "./sent-code.ts";
import { signInLimitText } from "./texts.ts";
import { useCountdown } from "./use-countdown.ts";

const resendWaitSeconds = 30;
const codeLength = 6;
const brokenOffTexts = {
  waiting: "The connection broke off, so this code won’t work. We’ll send another in a moment.",
  sent: "If two codes come, use the newer one.",
} as const;

export interface EmailSignIn {
  readonly step: "email" | "code";
  /** As it was typed. */
  readonly address: string;
  readonly setAddress: (typed: string) => void;
  /** As it is sent. */
  readonly email: string;
  readonly code: string;
  readonly setCode: (typed: string) => void;
  /** Until the address may ask for another code. */
  readonly secondsLeft: number;
  /** No code may have come. */
  readonly shouldHint: boolean;
  readonly errorText: string | undefined;
  /** Which code works after the answer to a request got lost. */
  readonly brokenOffText: string | undefined;
  readonly isRequesting: boolean;
  readonly isVerifying: boolean;
  readonly canSubmit: boolean;
  readonly requestCode: (to?: string) => void;
  readonly verify: () => void;
  readonly changeAddress: () => void;
}

interface CodeRequest {
  readonly to: string;
  /** The step on which it was asked for. */
  readonly from: EmailSignIn["step"];
}

/**
 * Signing in with a code that comes by e-mail: first the address, then the code. A code only works together with the
 * challenge of its request's answer. When that got lost, another code is asked for as soon as the service allows.
 */
export function useEmailSignIn(initialAddress: string, onSignedIn: () => void): EmailSignIn {
  /** What this window waited for before it was loaded anew. */
  const [earlier] = useState(() => (initialAddress ? undefined : readSentCode()));
  const [step, setStep] = useState<EmailSignIn["step"]>(earlier ? "code" : "email");
  const [address, setAddress] = useState(earlier?.email ?? initialAddress);
  const [code, setCode] = useState("");
  const [challenge, setChallenge] = useState(earlier?.challenge ?? "");
  const [hintAt, setHintAt] = useState(earlier?.until ?? Infinity);
  const [error, setError] = useState<unknown>();
  const [limitError, setLimitError] = useState<unknown>();
  const [brokenOff, setBrokenOff] = useState<keyof typeof brokenOffTexts>();
  /** The address whose last request never got an answer. */
  const unanswered = useRef("");

  const email = address.trim().toLowerCase();
  const countdown = useCountdown(earlier);
  const secondsLeft = countdown.secondsLeft(email);
  const isLimitError = error !== undefined && error === limitError;

  /** Whoever turns to another address meanwhile stays in its field. */
  const isAwaited = ({ to, from }: CodeRequest) => to === email && from === step;
  const request = useMutation({
    mutationFn: ({ to }: CodeRequest) =>
      repeatWhileOnline(() =>
        noticeLoss(
          () => authClient.requestCode({ email: to }),
          () => {
            unanswered.current = to;
          },
        ),
      ),
    onSuccess: (answer, asked) => {
      if (!isAwaited(asked)) return;
      const { to } = asked;
      setBrokenOff(unanswered.current === to ? "sent" : undefined);
      unanswered.current = "";
      keepPendingLink();
      const wait = { email: to, until: Date.now() + resendWaitSeconds * 1000 };
      keepSentCode({ ...wait, challenge: answer.challenge });
      setChallenge(answer.challenge);
      if (step === "email") setHintAt(wait.until);
      setStep("code");
      countdown.start(wait);
      setCode("");
      setError(undefined);
    },
    onError: (failure, asked) => {
      if (!isAwaited(asked)) return;
      const { to } = asked;
      const seconds = resourceExhaustedRetryAfter(failure);
      if (seconds !== undefined) countdown.start({ email: to, until: Date.now() + seconds * 1000 });
      // Asked again so soon, the service tells that it did send a code.
      const hasSent = unanswered.current === to && seconds !== undefined && seconds <= resendWaitSeconds;
      setBrokenOff(hasSent ? "waiting" : undefined);
      if (hasSent) {
        if (step === "email") setHintAt(Date.now() + (seconds + resendWaitSeconds) * 1000);
        setStep("code");
        setChallenge("");
        setError(undefined);
        return;
      }
      if (seconds !== undefined) setLimitError(failure);
      setError(failure);
    },
  });
  const isRequesting = request.isPending && isAwaited(request.variables);
  const requestCode = (to = email) => request.mutate({ to, from: step });
  const replaceCode = useEffectEvent(() => requestCode());
  const isReplacementDue = brokenOff === "waiting" && secondsLeft === 0;
  useEffect(() => {
    if (isReplacementDue) replaceCode();
  }, [isReplacementDue]);

  const verify = useMutation({
    mutationFn: () => {
      markSignInPending("email");
      return authClient.verifyCode({ email, code, challenge });
    },
    onSuccess: onSignedIn,
    onError: (failure) => {
      clearSignInPending("email");
      setError(failure);
    },
  });

  return {
    step,
    address,
    setAddress,
    email,
    code,
    setCode: (typed: string) => setCode(typed.replace(/\D/g, "").slice(0, codeLength)),
    secondsLeft,
    shouldHint: step === "code" && countdown.now >= hintAt,
    errorText: error === undefined ? undefined : signInLimitText(error, isLimitError, secondsLeft),
    brokenOffText: brokenOff && brokenOffTexts[brokenOff],
    isRequesting,
    isVerifying: verify.isPending,
    canSubmit:
      !isRequesting &&
      (step === "code"
        ? code.length === codeLength && challenge !== ""
        : !!email && !(isLimitError && secondsLeft > 0)),
    requestCode,
    verify: () => verify.mutate(),
    changeAddress: () => {
      keepSentCode(undefined);
      setStep("email");
      setBrokenOff(undefined);
      setError(undefined);
      verify.reset();
    },
  };
}
