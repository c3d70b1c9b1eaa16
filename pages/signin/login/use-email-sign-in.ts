import { useMutation } from "@tanstack/react-query";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { authClient } from "~/pages/api/clients/auth.ts";
import { isFinalError, resourceExhaustedRetryAfter } from "~/pages/api/errors.ts";
import { doOnce, noticeLoss, repeatWhileOnline } from "~/pages/api/repeat.ts";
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

/** Where the person is, and what is known only there. */
type Step = (
  | { readonly name: "email" }
  | {
      readonly name: "code";
      readonly code: string;
      /** Empty while the code that came won't work. */
      readonly challenge: string;
      readonly hintAt: number;
      readonly brokenOff?: keyof typeof brokenOffTexts | undefined;
    }
) & { readonly failure?: Failure };

interface Failure {
  readonly error: unknown;
  /** Too many codes were asked for: its text goes when the wait is over. */
  readonly isLimit: boolean;
}

/**
 * Signing in with a code that comes by e-mail: first the address, then the code. A code only works together with the
 * challenge of its request's answer. When that got lost, another code is asked for as soon as the service allows.
 */
export function useEmailSignIn(initialAddress: string, onSignedIn: () => void): EmailSignIn {
  /** What this window waited for before it was loaded anew. */
  const [earlier] = useState(() => (initialAddress ? undefined : readSentCode()));
  const [address, setAddress] = useState(earlier?.email ?? initialAddress);
  const [step, setStep] = useState<Step>(
    earlier
      ? { name: "code", code: "", challenge: earlier.challenge, hintAt: earlier.until }
      : { name: "email" },
  );
  /** The address whose last request never got an answer. */
  const unanswered = useRef("");

  const email = address.trim().toLowerCase();
  const countdown = useCountdown(earlier);
  const secondsLeft = countdown.secondsLeft(email);
  const codeStep = step.name === "code" ? step : undefined;

  /** Whoever turns to another address meanwhile stays in its field. */
  const isAwaited = ({ to, from }: CodeRequest) => to === email && from === step.name;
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
    onSuccess: ({ challenge }, asked) => {
      if (!isAwaited(asked)) return;
      const { to } = asked;
      const brokenOff = unanswered.current === to ? "sent" : undefined;
      unanswered.current = "";
      keepPendingLink();
      const wait = { email: to, until: Date.now() + resendWaitSeconds * 1000 };
      keepSentCode({ ...wait, challenge });
      countdown.start(wait);
      setStep({ name: "code", code: "", challenge, hintAt: codeStep?.hintAt ?? wait.until, brokenOff });
    },
    onError: (error, asked) => {
      if (!isAwaited(asked)) return;
      const { to } = asked;
      const seconds = resourceExhaustedRetryAfter(error);
      const isLimit = seconds !== undefined;
      if (isLimit) countdown.start({ email: to, until: Date.now() + seconds * 1000 });
      // Asked again so soon, the service tells that it did send a code.
      const hasSent = unanswered.current === to && isLimit && seconds <= resendWaitSeconds;
      if (!hasSent) {
        const failure = { error, isLimit };
        setStep(codeStep ? { ...codeStep, brokenOff: undefined, failure } : { name: "email", failure });
        return;
      }
      const hintAt = codeStep?.hintAt ?? Date.now() + (seconds + resendWaitSeconds) * 1000;
      setStep({ name: "code", code: codeStep?.code ?? "", challenge: "", hintAt, brokenOff: "waiting" });
    },
  });
  const isRequesting = request.isPending && isAwaited(request.variables);
  const requestCode = (to = email) => request.mutate({ to, from: step.name });
  const replaceCode = useEffectEvent(() => requestCode());
  const isReplacementDue = codeStep?.brokenOff === "waiting" && secondsLeft === 0;
  useEffect(() => {
    if (isReplacementDue) replaceCode();
  }, [isReplacementDue]);

  const { code = "", challenge = "", brokenOff } = codeStep ?? {};
  const verify = useMutation({
    mutationFn: () => {
      markSignInPending("email");
      const enter = () => authClient.verifyCode({ email, code, challenge });
      return doOnce(`sign in ${challenge}`, enter, isFinalError);
    },
    onSuccess(answer) {
      if (answer) {
        onSignedIn();
        return;
      }
      // The code is spent, and the session that it gave got lost.
      clearSignInPending("email");
      keepSentCode(undefined);
      const hintAt = codeStep?.hintAt ?? 0;
      setStep({ name: "code", code: "", challenge: "", hintAt, brokenOff: "waiting" });
    },
    onError: (error) => {
      clearSignInPending("email");
      setStep((current) => ({ ...current, failure: { error, isLimit: false } }));
    },
  });

  const { failure } = step;
  return {
    step: step.name,
    address,
    setAddress,
    email,
    code,
    setCode: (typed) =>
      setStep((current) => ({ ...current, code: typed.replace(/\D/g, "").slice(0, codeLength) })),
    secondsLeft,
    shouldHint: !!codeStep && countdown.now >= codeStep.hintAt,
    errorText: failure && signInLimitText(failure.error, failure.isLimit, secondsLeft),
    brokenOffText: brokenOff && brokenOffTexts[brokenOff],
    isRequesting,
    isVerifying: verify.isPending,
    canSubmit:
      !isRequesting &&
      (codeStep
        ? code.length === codeLength && challenge !== ""
        : !!email && !(failure?.isLimit && secondsLeft > 0)),
    requestCode,
    verify: () => verify.mutate(),
    changeAddress: () => {
      keepSentCode(undefined);
      setStep({ name: "email" });
      verify.reset();
    },
  };
}
