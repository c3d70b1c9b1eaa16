import { useEffect, useRef, useState } from "react";
import { Chip } from "~/pages/ui/chip.tsx";

interface PinButtonProps {
  /** What it lies over, such as "page 3". */
  readonly surface: string;
  readonly onPin: () => void;
}

/** Begins a note from the keyboard. The pointer goes through it, to press on the very spot. */
export function PinButton({ surface, onPin }: PinButtonProps) {
  const button = useRef<HTMLButtonElement>(null);
  const [isInSight, setInSight] = useState(false);
  useEffect(() => {
    const sight = new IntersectionObserver((entries) => setInSight(entries.at(-1)!.isIntersecting));
    sight.observe(button.current!);
    return () => sight.disconnect();
  }, []);
  return (
    <button
      ref={button}
      type="button"
      // Tab leads to the page that one reads, not back to the first one.
      tabIndex={isInSight ? 0 : -1}
      onClick={onPin}
      className="group/pin pointer-events-none absolute inset-0 flex justify-center p-4"
    >
      <Chip variant="on-media" className="opacity-0 group-focus-visible/pin:opacity-100">
        Pin a note on {surface}, then move it with the arrow keys
      </Chip>
    </button>
  );
}
