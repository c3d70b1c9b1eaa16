import { useQueryClient } from "@tanstack/react-query";
import { type FormEvent, type ReactNode, useId, useState } from "react";
import { isFinalError } from "~/pages/api/errors.ts";
import { refetchAll } from "~/pages/api/refetch-all.ts";
import { Button, type ButtonProps } from "./button.tsx";
import { Dialog, DialogFooter, type DialogProps } from "./dialog.tsx";
import { ErrorNotice } from "./error-notice.tsx";
import { Input } from "./input.tsx";

type ConfirmDialogProps = Pick<
  DialogProps,
  "open" | "onOpenChange" | "title" | "description" | "finalFocus" | "children"
> & {
  readonly action: string;
  readonly cancel?: string;
  readonly tone?: ButtonProps["variant"];
  /** A word that must be typed first. */
  readonly confirmation?: string | undefined;
  /** What that word is, such as "the handle". */
  readonly confirmationKind?: string | undefined;
  readonly ready?: boolean;
  readonly pending?: boolean;
  readonly error?: ReactNode;
  /** Does the step. While its promise runs the dialog stays, and then every query is read anew before it closes. */
  readonly onConfirm: (typed: string) => unknown;
  /** The step was taken, everything shown knows of it, and the dialog closes. */
  readonly onDone?: (() => void) | undefined;
};

/** Asks before a step that destroys or weighs. */
export function ConfirmDialog({
  open,
  onOpenChange,
  action,
  cancel = "Cancel",
  tone = "danger",
  confirmation,
  confirmationKind,
  ready = true,
  pending = false,
  error,
  onConfirm,
  onDone,
  children,
  ...dialog
}: ConfirmDialogProps) {
  const client = useQueryClient();
  const fieldId = useId();
  const [typed, setTyped] = useState("");
  const [isRunning, setRunning] = useState(false);
  const [failure, setFailure] = useState<{ readonly error: unknown }>();
  const isBusy = pending || isRunning;
  const mayConfirm = ready && (confirmation === undefined || typed === confirmation);

  // A closed dialog forgets what was typed and what failed, also when it wasn't closed from here.
  if (!open && typed) setTyped("");
  if (!open && failure) setFailure(undefined);

  const close = () => onOpenChange(false);
  const confirm = async () => {
    if (isBusy || !mayConfirm) return;
    const step = onConfirm(typed);
    if (!(step instanceof Promise)) return;
    setRunning(true);
    setFailure(undefined);
    try {
      await step;
    } catch (caught) {
      setFailure({ error: caught });
      setRunning(false);
      // What was refused may have been done by somebody else, and must not be offered again.
      if (isFinalError(caught)) void client.invalidateQueries();
      return;
    }
    await refetchAll(client);
    setRunning(false);
    close();
    onDone?.();
  };
  const submit = (event: FormEvent) => {
    event.preventDefault();
    // A form inside a portal still belongs to the React tree around it.
    event.stopPropagation();
    void confirm();
  };

  return (
    <Dialog
      {...dialog}
      open={open}
      onOpenChange={(next) => {
        if (next) onOpenChange(true);
        else if (!isBusy) close();
      }}
    >
      <form className="grid gap-4" onSubmit={submit}>
        {children}
        {confirmation !== undefined && (
          <div className="grid gap-1.5">
            <label htmlFor={fieldId} className="text-sm text-fg-secondary">
              Type {confirmationKind !== undefined && `${confirmationKind} `}
              <strong className="font-semibold break-all text-fg">{confirmation}</strong> to confirm.
            </label>
            <Input
              id={fieldId}
              autoComplete="off"
              required
              value={typed}
              onChange={(event) => setTyped(event.target.value)}
            />
          </div>
        )}
        {error !== undefined && error !== null ? (
          <ErrorNotice variant="banner">{error}</ErrorNotice>
        ) : (
          failure && <ErrorNotice variant="banner" error={failure.error} />
        )}
        <DialogFooter>
          <Button variant="secondary" disabled={isBusy} onClick={close}>
            {cancel}
          </Button>
          <Button type="submit" variant={tone} pending={isBusy} disabled={!mayConfirm}>
            {action}
          </Button>
        </DialogFooter>
      </form>
    </Dialog>
  );
}
