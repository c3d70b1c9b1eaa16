import { errorMessage, resourceExhaustedRetryAfter } from "~/pages/api/errors.ts";
import { countOf, formatMinutesFromNow } from "~/pages/ui/format.ts";

/** Why an earlier sign-in failed, by the word in the login page's address. */
export const signInErrorTexts = {
  google: "Google sign-in didn’t finish. Make sure you have an invitation, or use an email code.",
  apple: "Apple sign-in didn’t finish. Try again, or use an email code.",
  plus: "Email addresses with a + can’t be used for new Zumo accounts. Use the address without the + part.",
  linked: "This Zumo account uses a different Apple Account.",
  untrusted: "Apple sign-in only works with an iCloud address. Use an email code instead.",
  suspended: "Your Zumo account is suspended.",
} as const;

/**
 * The text under the form. A refused request for a code counts down and then goes; a refused attempt to verify
 * one names a wait of at least a minute.
 */
export function signInLimitText(
  error: unknown,
  isLimitError: boolean,
  secondsLeft: number,
): string | undefined {
  const wait = resourceExhaustedRetryAfter(error);
  if (wait === undefined) return errorMessage(error);
  if (!isLimitError) return `Too many attempts. Try again ${formatMinutesFromNow(Math.max(wait, 60))}.`;
  if (secondsLeft === 0) return undefined;
  if (secondsLeft >= 60) return `Too many codes requested. Try again ${formatMinutesFromNow(secondsLeft)}.`;
  return `Wait ${countOf(secondsLeft, "second")} before asking for another code.`;
}

/** What the page says above the form. */
export function signInDescription(step: "email" | "code", address: string, isSignUpOpen: boolean): string {
  if (step === "email")
    return isSignUpOpen
      ? "Sign in or create an account with your email."
      : "Sign in with your invitation to get started.";
  return isSignUpOpen
    ? `We’ve sent a six-digit sign-in code to ${address}.`
    : `If ${address} has an invitation, we’ve sent a six-digit sign-in code.`;
}
