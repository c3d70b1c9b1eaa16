import { type FormEvent, useId, useState } from "react";
import type { CreditPack } from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import { Button } from "~/pages/ui/button.tsx";
import { Card } from "~/pages/ui/card.tsx";
import { Dialog, DialogFooter } from "~/pages/ui/dialog.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { formatCreditNumber, formatCredits, formatUsd } from "~/pages/ui/money.ts";
import { SegmentedControl } from "~/pages/ui/segmented.tsx";
import { savingPercent } from "./credit-rules.ts";
import { EarlierCheckout } from "./earlier-checkout.tsx";
import { PaymentProgress } from "./payment-progress.tsx";
import type { AwaitedCredits } from "./payments.ts";
import type { CreditsPayment } from "./use-credits-payment.ts";

interface BuyCreditsDialogProps {
  readonly packs: readonly CreditPack[];
  readonly payment: CreditsPayment;
}

/** Sells credits beyond the plan's. They are paid for in the browser. */
export function BuyCreditsDialog({ packs, payment }: BuyCreditsDialogProps) {
  const { awaited, isOpen, close, notice } = payment;
  const dialog = { open: isOpen, onOpenChange: (next: boolean) => !next && close() };
  if (!awaited)
    return (
      <Dialog
        {...dialog}
        title="Buy credits"
        description="Extra credits are used once your plan’s run out, and last a year. You pay on a secure checkout page in your browser."
        initialFocus={() => notice.current?.querySelector<HTMLElement>("[aria-pressed=true]")}
      >
        <PackForm packs={packs} payment={payment} />
      </Dialog>
    );
  const texts = textsOf(awaited);
  return (
    <Dialog
      {...dialog}
      // The second half of a double click on the form lands beside this smaller view.
      closesBeside={awaited.isPaid === true}
      {...texts}
    >
      <PaymentProgress
        status="Waiting for your payment"
        paid={awaited.isPaid ? texts.title : undefined}
        cancel="Cancel"
        onClose={close}
        page={awaited.checkout && { url: awaited.checkout.url, label: "Open checkout" }}
      />
    </Dialog>
  );
}

function textsOf({ micros, isPaid, checkout }: AwaitedCredits) {
  const credits = formatCredits(micros);
  if (isPaid)
    return {
      title: `Added ${credits}`,
      description: "Payment confirmed. The credits are ready to use.",
    };
  return {
    title: "Finish paying in your browser",
    description: checkout?.opened
      ? `Checkout for ${credits} is open in your browser. They’re added here once the payment goes through.`
      : `Your browser didn’t open checkout for ${credits}. Open checkout to pay, and they’re added here once the payment goes through.`,
  };
}

function PackForm({ packs, payment }: BuyCreditsDialogProps) {
  const { notice, error, earlier, submitting, start, close } = payment;
  const priceId = useId();
  const [chosen, setChosen] = useState((packs[1] ?? packs[0])?.webProduct ?? "");
  const pack = packs.find(({ webProduct }) => webProduct === chosen) ?? packs[0];
  const saving = savingPercent(pack, packs[0]);
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (pack) void start(pack);
  };
  return (
    <form onSubmit={submit}>
      <div ref={notice} className="grid gap-4">
        {!!error && <ErrorNotice variant="banner" error={error} />}
        <EarlierCheckout payment={earlier}>
          If you paid, the credits are added here once the payment goes through.
        </EarlierCheckout>
        <SegmentedControl
          aria-label="Credits"
          className="max-w-full justify-self-start overflow-x-auto"
          value={pack?.webProduct ?? ""}
          onValueChange={setChosen}
          items={packs.map(({ webProduct, creditMicros }) => ({
            value: webProduct,
            label: formatCreditNumber(creditMicros),
          }))}
        />
        {/* Whoever chooses another amount, or goes on to pay, hears the price. */}
        <Card surface="plain" role="status" id={priceId}>
          <dl className="grid grid-cols-[1fr_auto] gap-2 text-sm tabular-nums [&>dd]:text-end">
            <dt>Credits</dt>
            <dd>{formatCreditNumber(pack?.creditMicros ?? 0n)}</dd>
            {saving > 0 && (
              <>
                <dt>Saving on each credit</dt>
                <dd>{saving}%</dd>
              </>
            )}
            <dt className="font-semibold">Price before tax</dt>
            <dd className="font-semibold">{formatUsd(pack?.priceMicros ?? 0n)}</dd>
          </dl>
        </Card>
        <DialogFooter>
          <Button variant="secondary" onClick={close}>
            Cancel
          </Button>
          <Button
            type="submit"
            aria-describedby={priceId}
            disabled={!pack}
            pending={submitting !== undefined}
          >
            Continue to payment
          </Button>
        </DialogFooter>
      </div>
    </form>
  );
}
