import { use, useEffect, useRef, useState } from "react";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import { DraftKeyContext, QueuedChangeContext } from "~/pages/threads/sending/contexts.ts";
import { keepUnsent, readUnsent } from "~/pages/threads/sending/kept-unsent.ts";
import { Button } from "~/pages/ui/button.tsx";
import { takeFreeFocus } from "~/pages/ui/focus/take-free-focus.ts";
import { useMediaQuery } from "~/pages/ui/hooks.ts";
import { Textarea } from "~/pages/ui/textarea.tsx";

interface QueuedMessageEditorProps {
  /** The submission's. */
  readonly id: string;
  readonly text: string;
  readonly onDone: () => void;
}

/**
 * Rewrites a message in its place while it waits. What is typed is there again after a restart. It goes into the composer
 * when the message is read or taken back meanwhile, or the person leaves the chat.
 */
export function QueuedMessageEditor({ id, text, onDone }: QueuedMessageEditorProps) {
  const box = useRef<HTMLDivElement>(null);
  const [start] = useState(text);
  const draftKey = use(DraftKeyContext);
  const [value, setValue] = useState(() => readUnsent(draftKey).rewrites[id] ?? text);
  const change = use(QueuedChangeContext);
  const isCoarse = useMediaQuery("(pointer: coarse)");
  const hasText = value.trim() !== "";
  const keep = (rewrite: string) => keepUnsent(draftKey, { type: "rewrite", id, text: rewrite });
  const finish = () => {
    keep("");
    onDone();
  };
  useEffect(() => {
    const editor = box.current!;
    return () => {
      // React also tries out leaving while it is developed with, and leaves the editor there.
      if (!editor.isConnected) keepUnsent(draftKey, { type: "displace", ids: [id] });
    };
  }, [draftKey, id]);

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
        onChange={({ target }) => {
          setValue(target.value);
          keep(target.value.trim() && target.value !== start ? target.value : "");
        }}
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

function focusAtEnd(field: HTMLTextAreaElement | null): void {
  // After a restart, the person may be writing something else already.
  takeFreeFocus(field);
  field?.setSelectionRange(field.value.length, field.value.length);
}
