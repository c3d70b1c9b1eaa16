import { useEffect, useState } from "react";
import type { PdfShown } from "./pdf-page.tsx";

/** Which page lies in the middle of the view. */
export function PdfPageIndicator({ shown: { document, scroller } }: { readonly shown: PdfShown }) {
  const [page, setPage] = useState(1);
  useEffect(() => {
    const watch = new IntersectionObserver(
      (entries) => {
        const middle = entries.findLast(({ isIntersecting }) => isIntersecting)?.target;
        if (middle instanceof HTMLElement) setPage(Number(middle.dataset["page"]));
      },
      { root: scroller, rootMargin: "-50% 0px" },
    );
    for (const canvas of scroller.querySelectorAll("canvas[data-page]")) watch.observe(canvas);
    return () => watch.disconnect();
  }, [scroller]);
  return (
    <span className="px-3 text-sm whitespace-nowrap text-fg-secondary tabular-nums">
      Page {page} of {document.numPages}
    </span>
  );
}
