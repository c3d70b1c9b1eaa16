import { useShortcutHints } from "~/pages/base/shortcuts/hints.ts";
import { useModifierHeld } from "~/pages/base/shortcuts/modifier-held.ts";
import { cn } from "~/pages/ui/class-names.ts";

interface GoHintProps {
  readonly number: number;
  readonly className?: string;
}

const lastNumber = 9;

/** The key that opens an entry, while the person holds the modifier and may be looking for it. */
export function GoHint({ number, className }: GoHintProps) {
  const isHeld = useModifierHeld();
  const [modifier] = useShortcutHints().keys("app.go");
  if (!isHeld || !modifier || number > lastNumber) return null;
  return (
    <kbd
      aria-hidden
      className={cn(
        "pointer-events-none flex shrink-0 animate-fade gap-0.5 rounded-sm bg-fill px-1 font-sans text-xs text-fg-secondary tabular-nums",
        className,
      )}
    >
      {modifier}
      {number}
    </kbd>
  );
}
