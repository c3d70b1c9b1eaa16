import { useLayoutEffect, useRef } from "react";
import type { OutcomeLine } from "./deleted-groups.ts";
import { DeletedOutcomeList } from "./deleted-outcome-list.tsx";

/** What was brought back. It takes the focus, as the button that was pressed is gone. */
export function RestoreOutcome({ lines }: { readonly lines: readonly OutcomeLine[] }) {
  const section = useRef<HTMLElement>(null);
  // At once: a moment later, the dialog would have taken it.
  useLayoutEffect(() => section.current?.focus(), []);
  return (
    <section
      ref={section}
      tabIndex={-1}
      aria-label="What restoring did"
      className="rounded-xl bg-group p-3 outline-none"
    >
      <h3 className="mb-2 text-row-title">What restoring did</h3>
      <DeletedOutcomeList lines={lines} />
    </section>
  );
}
