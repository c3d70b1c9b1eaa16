import type { ReactNode } from "react";
import { FloatingPill } from "~/pages/ui/floating-pill.tsx";
import type { DualText } from "./dual-text.ts";

/** The long text where there is room for it. */
export function DualTextView({ text: { long, short } }: { readonly text: DualText }) {
  return (
    <>
      <span className="min-w-0 truncate max-md:hidden" title={long}>
        {long}
      </span>
      <span className="min-w-0 truncate md:hidden">{short}</span>
    </>
  );
}

interface QuietNoticeProps {
  readonly text: DualText;
  readonly children?: ReactNode;
}

/** Says over the composer why something isn't possible now. */
export function QuietNotice({ text, children }: QuietNoticeProps) {
  return (
    <FloatingPill>
      <DualTextView text={text} />
      {children}
    </FloatingPill>
  );
}
