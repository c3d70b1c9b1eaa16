import type { ReactNode } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";

interface LoadFailureProps {
  readonly text: string;
  /** Absent where trying again can't help. */
  readonly retry?: (() => void) | undefined;
  readonly retrying?: boolean;
  /** It has the room of a whole page. */
  readonly page: boolean;
  /** The card around it has no margin for it. */
  readonly framed: boolean;
  /** The same question without a page. */
  readonly fallback: ReactNode;
}

/** Stands in the place of a page that can't be opened. */
export function LoadFailure({ text, retry, retrying = false, page, framed, fallback }: LoadFailureProps) {
  return (
    <>
      <ErrorNotice
        variant={page ? "page" : "banner"}
        className={cn(framed && "mx-4")}
        retry={retry}
        retrying={retrying}
      >
        {text}
        {fallback && " Answer here instead."}
      </ErrorNotice>
      {fallback}
    </>
  );
}
