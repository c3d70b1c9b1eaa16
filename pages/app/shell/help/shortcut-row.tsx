import { useEffect, useEffectEvent, useRef } from "react";
import { captureCombo, resetShortcut, setShortcut } from "~/pages/base/shortcuts/bindings.ts";
import type { ListedShortcut } from "~/pages/base/shortcuts/list.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { ResetIcon } from "~/pages/ui/icons.tsx";
import { listRowVariants } from "~/pages/ui/rows.tsx";
import { KeyCaps } from "./key-caps.tsx";
import { shortcutRefusalText, shortcutTakenText } from "./shortcut-texts.ts";

interface ShortcutRowProps {
  readonly command: ListedShortcut;
  readonly isRecording: boolean;
  readonly onRecord: (isOn: boolean) => void;
  /** Why the last key was refused; empty for none. */
  readonly refusal: string;
  readonly onRefusal: (text: string) => void;
}

export function ShortcutRow({ command, isRecording, onRecord, refusal, onRefusal }: ShortcutRowProps) {
  const { id, label, keys, changed, locked } = command;
  const button = useRef<HTMLButtonElement>(null);
  const bind = useEffectEvent((combo: string) => {
    const refused = setShortcut(id, combo);
    onRefusal(refused ? shortcutRefusalText(refused, combo, label) : "");
    if (!refused) onRecord(false);
  });
  const cancel = useEffectEvent(() => {
    onRefusal("");
    onRecord(false);
  });
  useEffect(() => (isRecording ? captureCombo(bind, cancel) : undefined), [isRecording]);

  if (locked)
    return (
      <div title="Fixed" className={cn(listRowVariants(), "py-1.5 hover:bg-transparent")}>
        <span className="min-w-0 flex-1 truncate">{label}</span>
        <CommandKeys command={command} />
      </div>
    );
  const name = isRecording
    ? `Press the new key for ${label}`
    : `Change ${label}, now ${keys.join(" or ")}${changed ? ", changed from its default" : ""}`;
  return (
    <div>
      <div className="flex items-center gap-1">
        <button
          ref={button}
          type="button"
          aria-label={name}
          onClick={() => onRecord(true)}
          onBlur={() => onRecord(false)}
          className={cn(listRowVariants(), "min-w-0 flex-1 py-1.5", isRecording && "bg-state-selected")}
        >
          <span className="flex min-w-0 flex-1 items-center gap-2">
            <span className="truncate">{label}</span>
            {changed && <span className="size-1.5 shrink-0 rounded-full bg-accent" />}
          </span>
          {isRecording ? (
            <span className="shrink-0 text-xs text-fg-secondary">Press a key · Esc cancels</span>
          ) : (
            <CommandKeys command={command} />
          )}
        </button>
        {changed && (
          <IconButton
            label={`Reset ${label}`}
            onClick={() => {
              const refused = resetShortcut(id);
              onRefusal(refused ? shortcutTakenText(refused, label) : "");
              button.current?.focus();
            }}
          >
            <ResetIcon />
          </IconButton>
        )}
      </div>
      {refusal && (
        <p role="alert" className="animate-enter px-2 pt-1 pb-2 text-xs text-danger-fg">
          {refusal}
        </p>
      )}
    </div>
  );
}

function CommandKeys({ command: { keys, parts } }: { readonly command: ListedShortcut }) {
  return (
    <span className="flex max-w-1/2 flex-wrap items-center justify-end gap-x-1.5 gap-y-1 text-xs text-fg-tertiary">
      {parts.map((caps, index) => (
        <span key={keys[index]} className="flex items-center gap-1.5">
          {index > 0 && "or"}
          <KeyCaps parts={caps} />
        </span>
      ))}
    </span>
  );
}
