/*
 * Shows a dialog with one text field and leaves the name itself to the parent, which gets each
 * change and passes the value back. The dialog keeps only whether something was typed, so that a
 * click beside it can't throw typed text away. Submitting hands over no value: the parent uses the
 * one it holds.
 */
import { type ReactNode, useState } from "react";
import { Button } from "~/pages/ui/button.tsx";
import { Dialog, DialogFooter, type DialogProps } from "~/pages/ui/dialog.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { Input } from "~/pages/ui/input.tsx";
import { errorText } from "./errors.ts";

interface NameDialogProps extends Pick<DialogProps, "finalFocus"> {
  readonly open: boolean;
  readonly title: string;
  readonly value: string;
  readonly onValueChange: (value: string) => void;
  /**
   * While true, the field and both buttons are blocked and the dialog doesn't ask to be closed.
   */
  readonly busy: boolean;
  /**
   * Shown only while there is no `problem`, which takes precedence.
   */
  readonly error: unknown;
  /** Why this name can't be taken. */
  readonly problem?: ReactNode;
  /** What comes of this name. */
  readonly hint?: string | undefined;
  readonly ready?: boolean;
  readonly onClose: () => void;
  readonly onSubmit: () => void;
}

/** Asks for a single name. */
export function NameDialog(props: NameDialogProps) {
  const { open, title, value, onValueChange, busy, error, problem, ready = true, onClose, onSubmit } = props;
  const [isTyped, setTyped] = useState(false);
  // The component may stay mounted while closed, so the flag is reset here for the next opening.
  // The check on `isTyped` keeps this from setting state on every render.
  if (!open && isTyped) setTyped(false);
  return (
    <Dialog
      open={open}
      onOpenChange={(next) => !next && !busy && onClose()}
      closesBeside={!isTyped}
      title={title}
      finalFocus={props.finalFocus}
    >
      <form
        className="grid gap-4"
        onSubmit={(event) => {
          event.preventDefault();
          // A form inside a portal still belongs to the React tree around it.
          event.stopPropagation();
          // Blank names are held back, but the value isn't trimmed: that is left to the parent.
          if (!busy && ready && value.trim()) onSubmit();
        }}
      >
        <Input
          ref={selectStem}
          aria-label="Name"
          value={value}
          onChange={(event) => {
            setTyped(true);
            onValueChange(event.target.value);
          }}
          aria-invalid={problem ? true : undefined}
          disabled={busy}
        />
        {problem || error ? <ErrorNotice variant="banner">{problem || errorText(error)}</ErrorNotice> : null}
        {props.hint && <output className="text-sm text-fg-secondary">{props.hint}</output>}
        <DialogFooter>
          <Button variant="secondary" disabled={busy} onClick={onClose}>
            Cancel
          </Button>
          <Button type="submit" pending={busy} disabled={!ready || !value.trim()}>
            Save
          </Button>
        </DialogFooter>
      </form>
    </Dialog>
  );
}

/** What comes after the dot mostly stays as it is. */
function selectStem(field: HTMLInputElement | null): void {
  // "clip.mov" gets "clip" selected, while ".env" and "notes" are selected whole. As a ref, this
  // function must keep its identity between renders; an inline one would run again after each
  // keystroke and select the text anew.
  const dot = field?.value.lastIndexOf(".") ?? 0;
  field?.setSelectionRange(0, dot > 0 ? dot : field.value.length);
}
