import { useEffect, useRef, useState } from "react";
import { Button } from "~/pages/ui/button.tsx";
import { DialogFooter } from "~/pages/ui/dialog.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { useFlash } from "~/pages/ui/hooks.ts";
import { CheckIcon, CopyIcon } from "~/pages/ui/icons.tsx";
import { Input } from "~/pages/ui/input.tsx";

interface NewApiKeyRevealProps {
  readonly name: string;
  readonly value: string;
  readonly onDone: () => void;
}

/** The one time that a key is shown. */
export function NewApiKeyReveal({ name, value, onDone }: NewApiKeyRevealProps) {
  const field = useRef<HTMLInputElement>(null);
  const [isCopied, flashCopied] = useFlash();
  const [hasFailed, setFailed] = useState(false);
  useEffect(() => field.current?.focus(), []);
  const copy = async () => {
    try {
      await navigator.clipboard.writeText(value);
      setFailed(false);
      flashCopied();
    } catch {
      setFailed(true);
    }
  };
  return (
    <>
      <div className="flex gap-2">
        <Input
          ref={field}
          readOnly
          aria-label={`${name} API key`}
          spellCheck={false}
          className="flex-1 font-mono"
          value={value}
          onFocus={({ currentTarget }) => currentTarget.select()}
        />
        <Button variant="secondary" onClick={() => void copy()}>
          {isCopied ? <CheckIcon /> : <CopyIcon />}
          {isCopied ? "Copied" : "Copy"}
        </Button>
      </div>
      {hasFailed && <ErrorNotice>Couldn’t copy the key. Select it and copy it.</ErrorNotice>}
      <DialogFooter>
        <Button onClick={onDone}>Done</Button>
      </DialogFooter>
    </>
  );
}
