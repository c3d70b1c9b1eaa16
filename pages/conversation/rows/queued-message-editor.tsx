import { use, useEffect, useLayoutEffect, useRef, useState } from "react";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import { KeepDraftContext, QueuedChangeContext } from "~/pages/threads/sending/contexts.ts";
import { Button } from "~/pages/ui/button.tsx";
import { useMediaQuery } from "~/pages/ui/hooks.ts";
import { Textarea } from "~/pages/ui/textarea.tsx";

interface QueuedMessageEditorProps {
  /** The submission's. */
  readonly id: string;
  readonly text: string;
  readonly onDone: () => void;
}

/** Rewrites a message in its place while it waits. */
export function QueuedMessageEditor({ id, text, onDone }: QueuedMessageEditorProps) {
  const box = useRef<HTMLDivElement>(null);
  const [start] = useState(text);
  const [value, setValue] = useState(text);
  const change = use(QueuedChangeContext);
  const isCoarse = useMediaQuery("(pointer: coarse)");
  const hasText = value.trim() !== "";
  const finish = useKeptText(hasText && value !== start ? value : "", onDone);

  const save = () => {
    if (!hasText) return;
    if (value !== start) change(id, { text: value });
    finish();
  };
  useShortcuts("queued", box, {
    // The return key of a keyboard on the screen makes a new line.
    "queued.save": { when: (_event, combo) => !(isCoarse && combo === "Enter"), run: save },
    "queued.cancel": finish,
  });
  return (
    <div ref={box} className="w-full rounded-2xl bg-raised p-2 shadow-ui-raised">
      <Textarea
        ref={focusAtEnd}
        aria-label="Edit queued message"
        value={value}
        onChange={(event) => setValue(event.target.value)}
        className="max-h-60 min-h-0 w-full border-0 bg-transparent px-2 py-1 text-base shadow-none"
      />
      <div className="mt-1 flex justify-end gap-1">
        <Button variant="ghost" size="xs" round aria-label="Cancel edit" onClick={finish}>
          Cancel
        </Button>
        <Button variant="inverse" size="xs" round aria-label="Save edit" disabled={!hasText} onClick={save}>
          Save
        </Button>
      </div>
    </div>
  );
}

/**
 * An edit whose message is read or taken back meanwhile, or whose page is loaded anew, goes into the composer. Gives the
 * way to end it properly.
 */
function useKeptText(text: string, onDone: () => void): () => void {
  const keep = use(KeepDraftContext);
  const live = useRef({ text, keep, isFinished: false });
  useLayoutEffect(() => {
    live.current.text = text;
    live.current.keep = keep;
  });
  useEffect(() => {
    const edit = live.current;
    const leave = () => {
      if (!edit.isFinished && edit.text) edit.keep(edit.text);
      edit.isFinished = true;
    };
    window.addEventListener("pagehide", leave);
    return () => {
      window.removeEventListener("pagehide", leave);
      leave();
    };
  }, []);
  return () => {
    live.current.isFinished = true;
    onDone();
  };
}

function focusAtEnd(field: HTMLTextAreaElement | null): void {
  if (!field) return;
  field.focus({ preventScroll: true });
  field.setSelectionRange(field.value.length, field.value.length);
}
