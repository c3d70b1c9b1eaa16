import { type FormEvent, type RefObject, useRef, useState } from "react";
import type { CreditPack } from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import { Button } from "~/pages/ui/button.tsx";
import { Card } from "~/pages/ui/card.tsx";
import { Dialog, DialogFooter } from "~/pages/ui/dialog.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { formatCreditNumber, formatCredits, formatUsd } from "~/pages/ui/money.ts";
import { SegmentedControl } from "~/pages/ui/segmented.tsx";
import { type PendingTopUp, savingPercent } from "./credit-rules.ts";
import { PaymentWaiting } from "./payment-waiting.tsx";

interface BuyCreditsDialogProps extends PackFormProps {
  readonly open: boolean;
  /** It has faded away. */
  readonly onClosed: () => void;
  /** The purchase that is paid for in the browser right now. */
  readonly toppingUp: PendingTopUp | undefined;
  /** Its credits are there. */
  readonly added: boolean;
}

/** Sells credits beyond the plan's. They are paid for in the browser. */
export function BuyCreditsDialog({ open, onClosed, toppingUp, added, ...form }: BuyCreditsDialogProps) {
  const { onClose } = form;
  const packs = useRef<HTMLFormElement>(null);
  const dialog = {
    open,
    onOpenChange: (isOpen: boolean) => !isOpen && onClose(),
    onOpenChangeComplete: (isOpen: boolean) => !isOpen && onClosed(),
  };
  const credits = formatCredits(toppingUp?.micros ?? 0n);
  if (added)
    return (
      <Dialog
        {...dialog}
        title={`Added ${credits}`}
        description="Payment confirmed. The credits are ready to use."
      >
        <DialogFooter>
          <Button onClick={onClose}>Done</Button>
        </DialogFooter>
      </Dialog>
    );
  if (toppingUp)
    return (
      <Dialog
        {...dialog}
        // The second half of a double click on the form lands beside this smaller view.
        closesBeside={false}
        title="Finish paying in your browser"
        description={
          toppingUp.checkout.opened
            ? `Checkout for ${credits} is open in your browser. They’re added here once the payment goes through.`
            : `Your browser didn’t open checkout for ${credits}. Open checkout to pay, and they’re added here once the payment goes through.`
        }
      >
        <PaymentWaiting
          status="Waiting for your payment"
          cancel="Cancel"
          onCancel={onClose}
          page={{ url: toppingUp.checkout.url, label: "Open checkout" }}
        />
      </Dialog>
    );
  return (
    <Dialog
      {...dialog}
      title="Buy credits"
      description="Extra credits are used once your plan’s run out, and last a year. You pay on a secure checkout page in your browser."
      initialFocus={() => packs.current?.querySelector<HTMLElement>("[aria-pressed=true]")}
    >
      <PackForm ref={packs} {...form} />
    </Dialog>
  );
}

interface PackFormProps {
  readonly packs: readonly CreditPack[];
  readonly onSubmit: (pack: CreditPack) => void;
  readonly submitting: boolean;
  readonly error: unknown;
  /** The last checkout closed before its credits came. */
  readonly hasClosed: boolean;
  readonly onClose: () => void;
}

function PackForm(props: PackFormProps & { readonly ref: RefObject<HTMLFormElement | null> }) {
  const { ref, packs, onSubmit, submitting, error, hasClosed, onClose } = props;
  const [chosen, setChosen] = useState((packs[1] ?? packs[0])?.webProduct ?? "");
  const pack = packs.find(({ webProduct }) => webProduct === chosen) ?? packs[0];
  const saving = savingPercent(pack, packs[0]);
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (pack) onSubmit(pack);
  };
  return (
    <form ref={ref} className="grid gap-4" onSubmit={submit}>
      {!!error && <ErrorNotice variant="banner" error={error} />}
      {hasClosed && (
        <p role="status" className="text-sm text-fg-secondary">
          The checkout has closed. If you paid, the credits are added here once the payment goes through.
        </p>
      )}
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
      <Card surface="plain">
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
        <Button variant="secondary" onClick={onClose}>
          Cancel
        </Button>
        <Button type="submit" disabled={!pack} pending={submitting}>
          Continue to payment
        </Button>
      </DialogFooter>
    </form>
  );
}
