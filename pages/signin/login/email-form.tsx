/*
 * Draws one form whose field follows signIn.step, while the values and the rules for them live in
 * the EmailSignIn object passed in. Typing goes out through setAddress and setCode and comes back
 * as the value of the next render. Submitting goes to onSubmit, so the parent decides what it does
 * on either step, whereas resending and changing the address call signIn directly. Those two
 * buttons stand outside the form element, so they can't submit it and its required field doesn't
 * hold them up.
 */
import { useId, type FormEvent } from "react";
import { withoutHiddenSigns } from "~/packages/agreed/hidden-signs.ts";
import { Button } from "~/pages/ui/button.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { BackIcon, iconSize, NextIcon } from "~/pages/ui/icons.tsx";
import { Input } from "~/pages/ui/input.tsx";
import { useLastSignInMethod } from "../sign-in-method.ts";
import { LastUsed } from "./provider-buttons.tsx";
import type { EmailSignIn } from "./use-email-sign-in.ts";

interface Props {
  readonly signIn: EmailSignIn;
  readonly isSignUpOpen: boolean;
  /**
   * Called only while signIn.canSubmit holds, so the caller gets a complete address or code.
   */
  readonly onSubmit: () => void;
}

/** Asks for the address, and once a code is on its way, for the code. */
export function EmailForm({ signIn, isSignUpOpen, onSubmit }: Props) {
  const isCodeStep = signIn.step === "code";
  const submit = (event: FormEvent) => {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // Checked here as well as on the button, so the rule holds however the submit event came
    // about.
    if (signIn.canSubmit) onSubmit();
  };
  // The resend button names the seconds only below a minute: 45 gives "Resend in 45s", while 90
  // leaves it disabled with the plain "Resend code" until the count reaches 59.
  return (
    <div className="flex flex-col gap-3">
      <form className="flex flex-col gap-4" onSubmit={submit}>
        {isCodeStep ? <CodeField signIn={signIn} /> : <AddressField signIn={signIn} />}
        {signIn.brokenOffText && (
          <p role="status" className="text-center text-sm text-fg-secondary">
            {signIn.brokenOffText}
          </p>
        )}
        {signIn.errorText && <ErrorNotice variant="banner">{signIn.errorText}</ErrorNotice>}
        <Button
          type="submit"
          size="lg"
          className="w-full"
          disabled={!signIn.canSubmit}
          pending={isCodeStep ? signIn.isVerifying : signIn.isRequesting}
        >
          {isCodeStep ? "Continue" : "Continue with email"}
          <NextIcon size={iconSize.md} aria-hidden />
        </Button>
        {!isSignUpOpen && signIn.shouldHint && (
          <p role="status" className="text-center text-sm text-fg-secondary">
            No code? Use the address your invitation was sent to.
          </p>
        )}
      </form>
      {isCodeStep && (
        <div className="-mx-3 flex justify-between">
          <Button variant="ghost" size="sm" disabled={signIn.isVerifying} onClick={signIn.changeAddress}>
            <BackIcon size={iconSize.md} aria-hidden />
            Change email
          </Button>
          <Button
            variant="ghost"
            size="sm"
            disabled={signIn.secondsLeft > 0}
            pending={signIn.isRequesting}
            onClick={() => signIn.requestCode()}
          >
            {signIn.secondsLeft > 0 && signIn.secondsLeft < 60
              ? `Resend in ${signIn.secondsLeft}s`
              : "Resend code"}
          </Button>
        </div>
      )}
    </div>
  );
}

/**
 * A component apart from CodeField, so that a change of step mounts a new input instead of reusing
 * the old one. That is what makes autoFocus work again on the next step.
 */
function AddressField({ signIn }: Pick<Props, "signIn">) {
  const id = useId();
  const isLastUsed = useLastSignInMethod() === "email";
  return (
    <div className="flex flex-col gap-2">
      <label htmlFor={id} className="text-row-title">
        Email address
        {isLastUsed && <LastUsed />}
      </label>
      <Input
        id={id}
        size="lg"
        type="email"
        autoComplete="email"
        placeholder="you@example.com"
        required
        // Most people sign in by typing it.
        // oxlint-disable-next-line jsx-a11y/no-autofocus
        autoFocus
        value={signIn.address}
        onChange={({ target }) => signIn.setAddress(withoutHiddenSigns(target.value))}
      />
    </div>
  );
}

/**
 * The pattern lets the browser refuse a code that is too short. Other signs don't get that far, as
 * setCode keeps the digits only and cuts them at six: a pasted "123 4567" becomes "123456".
 */
function CodeField({ signIn }: Pick<Props, "signIn">) {
  const id = useId();
  return (
    <div className="flex flex-col gap-2">
      <label htmlFor={id} className="text-row-title">
        Sign-in code
      </label>
      <Input
        id={id}
        size="lg"
        inputMode="numeric"
        autoComplete="one-time-code"
        pattern="[0-9]{6}"
        placeholder="000000"
        required
        // The person came here to type it.
        // oxlint-disable-next-line jsx-a11y/no-autofocus
        autoFocus
        value={signIn.code}
        onChange={({ target }) => signIn.setCode(target.value)}
      />
    </div>
  );
}
