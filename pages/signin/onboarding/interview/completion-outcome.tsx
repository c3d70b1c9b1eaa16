/*
 * Shows one of three states after the interview: an error with another try, a waiting line, or
 * what is left to tell with the buttons that lead on. The states are tested in that order, and the
 * component only reads the two mutations and starts them again on request. Failed invitations and
 * an unpaid plan are independent, so both can appear at once.
 */
import type { ReactNode } from "react";
import { Badge } from "~/pages/ui/badge.tsx";
import { Button, Spinner } from "~/pages/ui/button.tsx";
import { Card } from "~/pages/ui/card.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import type { OfferedPlan } from "./offered-plans.ts";
import type { InviteFailureGroup } from "./use-completion.ts";

interface CompletionOutcomeProps {
  readonly completion: {
    /** Known once the set-up is done. */
    readonly data: { readonly failures: readonly InviteFailureGroup[] } | undefined;
    readonly error: Error | null;
    readonly mutate: () => void;
  };
  readonly checkout: {
    readonly isPending: boolean;
    readonly error: Error | null;
    /**
     * Takes the plan anew with each try, so a failed checkout can be repeated by the same button.
     */
    readonly mutate: (plan: OfferedPlan) => void;
  };
  /** The paid plan that the person wants, while its checkout isn't open. */
  readonly unpaid: OfferedPlan | undefined;
  /** Nothing is left to tell, and the page goes on by itself. */
  readonly isClean: boolean;
  /**
   * Only chooses the words of the waiting line.
   */
  readonly joined: boolean;
  readonly leave: () => void;
}

/** What became of the set-up, and the way on. */
export function CompletionOutcome(props: CompletionOutcomeProps): ReactNode {
  const { completion, checkout, unpaid, isClean, joined, leave } = props;
  // Comes first, since a failed completion may have no data and would otherwise look as if it were
  // still running.
  if (completion.error)
    return <ErrorNotice variant="banner" error={completion.error} retry={() => completion.mutate()} />;
  // A clean outcome keeps the waiting line until the page moves on, so that no Continue button
  // flashes up in between.
  if (!completion.data || isClean)
    return (
      <p role="status" className="flex items-center gap-2 text-sm text-fg-secondary">
        <Spinner size="sm" />
        {joined ? "Opening your chat…" : "Setting up your studio…"}
      </p>
    );
  // With `unpaid` set, the person can open the checkout or leave without it. An error of the
  // checkout appears below and takes neither button away.
  return (
    <>
      {completion.data.failures.length > 0 && (
        <div role="alert" className="flex animate-enter flex-col gap-2">
          {completion.data.failures.map((group) => (
            <FailedInvitations key={group.message} group={group} />
          ))}
        </div>
      )}
      {unpaid ? (
        <div className="flex flex-col gap-3">
          <div className="flex flex-wrap gap-2">
            <Button round pending={checkout.isPending} onClick={() => checkout.mutate(unpaid)}>
              Continue to checkout
            </Button>
            <Button round variant="ghost" onClick={leave}>
              Not now
            </Button>
          </div>
          {checkout.error && <ErrorNotice error={checkout.error} />}
        </div>
      ) : (
        <Button round className="self-start" onClick={leave}>
          Continue
        </Button>
      )}
    </>
  );
}

/**
 * One card stands for all addresses that failed with the same message. That message is also the
 * card's key in the list, so no two groups may share it.
 */
function FailedInvitations({ group: { emails, message, settings } }: { readonly group: InviteFailureGroup }) {
  return (
    <Card surface="flat" className="flex flex-col gap-1 text-sm">
      <p className="flex items-start justify-between gap-3">
        <span className="min-w-0 font-medium wrap-anywhere">{emails.join(", ")}</span>
        <Badge tone="danger">Not sent</Badge>
      </p>
      <p className="text-fg-secondary">{message}</p>
      {settings && <p className="text-fg-secondary">You can invite them from Settings.</p>}
    </Card>
  );
}
