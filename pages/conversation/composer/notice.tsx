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

/** Holds what is said over the composer. A question that stands there stays free of it. */
export function Notices({ children }: { readonly children: ReactNode }) {
  return (
    <div data-notices className="work-notices">
      {children}
    </div>
  );
}

interface QuietNoticeProps {
  readonly icon?: ReactNode;
  readonly text: DualText;
  readonly children?: ReactNode;
}

/** Says something over the composer, without alarm. */
export function QuietNotice({ icon, text, children }: QuietNoticeProps) {
  return (
    <FloatingPill className="gap-1.5">
      {icon}
      <DualTextView text={text} />
      {children}
    </FloatingPill>
  );
}
