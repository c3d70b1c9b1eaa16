/*
 * Ties the interview, the checkout and the completion together on one screen. What a control
 * answers goes through one function, which stores invited addresses, opens the checkout for a
 * chosen plan and passes the words to the interview. Once the closing words are typed out and the
 * last turn is over, the completion runs by itself and its outcome appears. If nothing failed, the
 * person is led on after a short pause; otherwise they stay and read what went wrong.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { createPortal } from "react-dom";
import type { LocalComputer } from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { OnboardingStepKind } from "~/packages/api/gen/zumo/user/v1/user_pb.ts";
import { useUserId } from "~/pages/base/people.ts";
import { useDraft } from "~/pages/threads/data/drafts.ts";
import { Button } from "~/pages/ui/button.tsx";
import { CompletionOutcome } from "./completion-outcome.tsx";
import { InterviewChat } from "./interview-chat.tsx";
import { InterviewNotebook } from "./interview-notebook.tsx";
import { offeredPlans } from "./offered-plans.ts";
import { InterviewQuestionControls } from "./question-controls.tsx";
import { useTypedAnswer } from "./typed-answer.ts";
import { useCompletion } from "./use-completion.ts";
import { useInterview } from "./use-interview.ts";
import { useCheckout, useNewcomerOffering } from "./use-plan-offer.ts";

interface OnboardingInterviewProps {
  readonly botName: string;
  /** The bot's picture. */
  readonly image: string;
  readonly mac: LocalComputer | undefined;
  /** This Mac can become one of the person's computers. */
  readonly enrollable: boolean;
  readonly organizationId: string;
  /** Settles once the service has read the person's site. */
  readonly site: () => Promise<unknown>;
  readonly start: () => Promise<{ readonly workspaceId: string }>;
  readonly finish: () => Promise<unknown>;
  readonly leave: () => void;
  /** Where the button that skips a question goes. */
  readonly corner: HTMLElement | null;
  /** The completion begins. */
  readonly onEnd: () => void;
  /** The person joins a workspace that others have set up. */
  readonly joined?: boolean;
}

/** Long enough to read the last words. */
const leaveMs = 1200;

/** The bot gets to know the person, and then opens their workspace. */
export function OnboardingInterview(props: OnboardingInterviewProps) {
  const { botName, image, enrollable, organizationId, site, start, leave, joined = false } = props;
  // An empty id switches the query off, so somebody who joins gets no offering, and the interview
  // is then not told that it may ask about plans.
  const offering = useNewcomerOffering(joined ? "" : organizationId);
  const offered = offeredPlans(offering);
  // Each turn sends the controls known when it begins, so an offering that loads late counts from
  // the next turn on.
  const interview = useInterview({
    botName,
    controls: [
      ...(joined ? [] : [OnboardingStepKind.INVITE]),
      ...(offered.length ? [OnboardingStepKind.PLAN] : []),
      ...(enrollable ? [OnboardingStepKind.COMPUTER] : []),
    ],
    site,
    start,
  });
  const { question, isClosing } = interview;

  /** The service hears only how many they are, so the window keeps them until they are invited. */
  const [invitees, setInvitees] = useDraft(`onboarding.${useUserId()}.invitees`);
  const [, setTyped] = useTypedAnswer();
  const [planId, setPlanId] = useState("");
  const isAskedForPlan = question?.control === OnboardingStepKind.PLAN;
  // The offering is handed over only while the plan question is open, so the paywall counts as
  // shown when the person sees it and not when the data arrives.
  const checkout = useCheckout({ organizationId, shown: isAskedForPlan ? offering : undefined });
  const answer = (shown: string, sent?: string, invited: readonly string[] = []) => {
    // Addresses are kept as one string with spaces between them. An answer without any stores an
    // empty string and so clears an earlier list.
    if (question?.control === OnboardingStepKind.INVITE) setInvitees(invited.join(" "));
    if (isAskedForPlan) {
      setPlanId(sent ?? "");
      const plan = offered.find(({ id }) => id === sent);
      // The free choice sends "free" instead of the id of an offered card, and the checkout opens
      // only for a plan found in the offering.
      if (plan) checkout.mutate(plan);
    }
    setTyped("");
    interview.answer(shown, sent);
  };
  const skip = () => {
    setTyped("");
    interview.skip();
  };

  const { finish, onEnd } = props;
  // The addresses come from the draft, so they outlast a reload. Splitting an empty draft gives
  // one empty string, which the filter drops, so nobody is invited by mistake.
  const completion = useCompletion({
    organizationId,
    emails: invitees.split(" ").filter(Boolean),
    start,
    finish,
    onEnd,
    onInvited: () => setInvitees(""),
  });
  // The closing words arrive while the turn still runs and the typewriter still draws, so both
  // must be done before the completion may start.
  const hasEnded = isClosing && interview.isSettled;
  const complete = useEffectEvent(() => {
    // Should hasEnded turn true a second time, a completion that has begun isn't started again
    // from here.
    if (completion.isIdle) completion.mutate();
  });
  useEffect(() => {
    if (hasEnded) complete();
  }, [hasEnded]);

  const hasPaidPlan = planId !== "" && planId !== "free";
  const ended = completion.data;
  // Until the completion has data, the count is undefined and this stays false. Somebody who chose
  // a paid plan also has to wait for the checkout to succeed.
  const isClean = ended?.failures.length === 0 && (!hasPaidPlan || checkout.isSuccess);
  // Callers pass a new leave function with each render. As an effect event it stays out of the
  // dependencies, so a render doesn't restart the timer.
  const goOn = useEffectEvent(leave);
  useEffect(() => {
    if (!isClean) return undefined;
    const timer = setTimeout(() => goOn(), leaveMs);
    return () => clearTimeout(timer);
  }, [isClean]);

  // The skip button is drawn into an element that the frame holds, so it needs that element to
  // exist, and it goes once the closing words come.
  return (
    <>
      <InterviewChat
        botName={botName}
        image={image}
        interview={interview}
        completion={completion}
        controls={
          question && (
            <InterviewQuestionControls
              question={question}
              mac={props.mac}
              offered={offered}
              onAnswer={answer}
            />
          )
        }
        outcome={
          (hasEnded || !completion.isIdle) && (
            <CompletionOutcome
              completion={completion}
              checkout={checkout}
              unpaid={checkout.isSuccess ? undefined : offered.find(({ id }) => id === planId)}
              isClean={isClean}
              joined={joined}
              leave={leave}
            />
          )
        }
      />
      {interview.notebook.length > 0 && (
        <InterviewNotebook
          botName={botName}
          lines={interview.notebook}
          invited={ended?.failures.length ? ended.sent : undefined}
        />
      )}
      {props.corner &&
        !isClosing &&
        createPortal(
          <Button variant="dim" size="sm" disabled={!interview.hasBegun || interview.isBusy} onClick={skip}>
            Skip
          </Button>,
          props.corner,
        )}
    </>
  );
}
