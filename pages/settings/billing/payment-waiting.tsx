/*
 * Shows a spinner with a status text, a button that calls onCancel and, if a page is given, a link
 * that opens it in a new tab. It holds no state and doesn't notice a payment itself, so its parent
 * has to replace it.
 */
import { Button, buttonVariants, Spinner } from "~/pages/ui/button.tsx";
import { DialogFooter } from "~/pages/ui/dialog.tsx";

interface PaymentWaitingProps {
  readonly status: string;
  readonly cancel: string;
  readonly onCancel: () => void;
  /** The page where the payment is made, and the words that lead there. */
  readonly page?: { readonly url: string; readonly label: string } | undefined;
}

/** While somebody pays in their browser. */
export function PaymentWaiting({ status, cancel, onCancel, page }: PaymentWaitingProps) {
  // The status role has screen readers announce a changed text without moving the focus.
  return (
    <>
      <p role="status" className="flex items-center gap-2 text-sm text-fg-secondary">
        <Spinner size="sm" />
        {status}
      </p>
      <DialogFooter>
        <Button variant="secondary" onClick={onCancel}>
          {cancel}
        </Button>
        {page && (
          <a
            href={page.url}
            target="_blank"
            rel="noopener noreferrer"
            className={buttonVariants({ round: true })}
          >
            {page.label}
          </a>
        )}
      </DialogFooter>
    </>
  );
}
