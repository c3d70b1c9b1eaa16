import { timestampDate } from "@bufbuild/protobuf/wkt";
import { useMutation } from "@tanstack/react-query";
import { type FormEvent, useState } from "react";
import type { CreditPack } from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import type { CreditGrant } from "~/packages/api/gen/zumo/billing/v1/wallet_pb.ts";
import { billingClient } from "~/pages/api/clients/billing.ts";
import { openExternalUrl } from "~/pages/platform/media.ts";
import { Button } from "~/pages/ui/button.tsx";
import { Card } from "~/pages/ui/card.tsx";
import { Dialog, DialogFooter } from "~/pages/ui/dialog.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { formatCreditNumber, formatCredits, formatUsd } from "~/pages/ui/money.ts";
import { SegmentedControl } from "~/pages/ui/segmented.tsx";
import { type PendingTopUp, savingPercent } from "./credit-rules.ts";
import { PaymentWaiting } from "./payment-waiting.tsx";
import { useDeadline } from "./use-deadline.ts";

interface BuyCreditsDialogProps {
  readonly open: boolean;
  readonly onOpenChange: (open: boolean) => void;
  readonly organizationId: string;
  readonly packs: readonly CreditPack[];
  /** What the wallet holds. */
  readonly grants: readonly CreditGrant[];
  /** The purchase that is awaited; whoever shows the dialog keeps it and looks for the credits. */
  readonly toppingUp: PendingTopUp | undefined;
  readonly added: boolean;
  readonly onToppingUp: (topUp: PendingTopUp | undefined) => void;
}

/** Sells credits beyond the plan's. They are paid for in the browser. */
export function BuyCreditsDialog(props: BuyCreditsDialogProps) {
  const { open, onOpenChange, toppingUp, added, onToppingUp } = props;
  const [hasClosed, setClosed] = useState(false);
  useDeadline(added ? undefined : toppingUp?.expires, () => {
    onToppingUp(undefined);
    setClosed(true);
  });
  const close = () => onOpenChange(false);
  const dialog = {
    open,
    onOpenChange,
    // What it shows stays until it is gone.
    onOpenChangeComplete: (isOpen: boolean) => !isOpen && onToppingUp(undefined),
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
          <Button onClick={close}>Done</Button>
        </DialogFooter>
      </Dialog>
    );
  if (toppingUp)
    return (
      <Dialog
        {...dialog}
        title="Finish paying in your browser"
        description={
          toppingUp.opened
            ? `Checkout for ${credits} is open in your browser. They’re added here once the payment goes through.`
            : `Your browser didn’t open checkout for ${credits}. Open checkout to pay, and they’re added here once the payment goes through.`
        }
      >
        <PaymentWaiting
          status="Waiting for your payment"
          cancel="Cancel"
          onCancel={close}
          page={{ url: toppingUp.url, label: "Open checkout" }}
        />
      </Dialog>
    );
  return (
    <Dialog
      {...dialog}
      title="Buy credits"
      description="Extra credits are used once your plan’s run out, and last a year. You pay on a secure checkout page in your browser."
    >
      <PackForm {...props} hasClosed={hasClosed} onSubmit={() => setClosed(false)} />
    </Dialog>
  );
}

interface PackFormProps extends BuyCreditsDialogProps {
  /** The last checkout closed before its credits came. */
  readonly hasClosed: boolean;
  readonly onSubmit: () => void;
}

function PackForm({
  organizationId,
  packs,
  grants,
  hasClosed,
  onOpenChange,
  onToppingUp,
  onSubmit,
}: PackFormProps) {
  const [chosen, setChosen] = useState((packs[1] ?? packs[0])?.webProduct ?? "");
  const pack = packs.find(({ webProduct }) => webProduct === chosen) ?? packs[0];
  const saving = savingPercent(pack, packs[0]);
  const purchase = useMutation({
    async mutationFn({ webProduct, creditMicros }: CreditPack) {
      const known = new Set(grants.map(({ id }) => id));
      const { url, expiresAt } = await billingClient.createTopUp({ organizationId, product: webProduct });
      const opened = await openExternalUrl(() => url);
      const expires = expiresAt ? timestampDate(expiresAt) : new Date();
      return { micros: creditMicros, url, expires, opened, known };
    },
    onSuccess: onToppingUp,
  });
  const submit = (event: FormEvent) => {
    event.preventDefault();
    onSubmit();
    if (pack) purchase.mutate(pack);
  };
  return (
    <form className="grid gap-4" onSubmit={submit}>
      {purchase.error && <ErrorNotice variant="banner" error={purchase.error} />}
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
        <dl className="grid grid-cols-[1fr_auto] gap-2 text-sm tabular-nums">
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
        <Button variant="secondary" onClick={() => onOpenChange(false)}>
          Cancel
        </Button>
        <Button type="submit" disabled={!pack} pending={purchase.isPending}>
          Continue to payment
        </Button>
      </DialogFooter>
    </form>
  );
}
