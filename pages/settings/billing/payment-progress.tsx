import { Button, buttonVariants, Spinner } from "~/pages/ui/button.tsx";
import { DialogFooter } from "~/pages/ui/dialog.tsx";

interface PaymentProgressProps {
  readonly status: string;
  /** What has arrived, once it has. The dialog's title says it, too, but isn't read out when it changes. */
  readonly paid: string | undefined;
  readonly cancel: string;
  readonly onClose: () => void;
  /** The page where the payment is made, and the words that lead there. */
  readonly page?: { readonly url: string; readonly label: string } | undefined;
}

/** While somebody pays in their browser, and when they have. */
export function PaymentProgress({ status, paid, cancel, onClose, page }: PaymentProgressProps) {
  return (
    <>
      <p role="status" className={paid ? "sr-only" : "flex items-center gap-2 text-sm text-fg-secondary"}>
        {paid ?? (
          <>
            <Spinner size="sm" />
            {status}
          </>
        )}
      </p>
      <DialogFooter>
        {paid ? (
          <Button onClick={onClose}>Done</Button>
        ) : (
          <Button variant="secondary" onClick={onClose}>
            {cancel}
          </Button>
        )}
        {page && !paid && (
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
