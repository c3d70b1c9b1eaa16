import type { PdfShown } from "./pdf-page.tsx";

const air = 24;

/** Brings the point so far down a page (0 to 1) close under the upper edge of the view. */
export function scrollToPdfPage({ scroller }: PdfShown, page: number, down = 0): void {
  const box = scroller.querySelector(`canvas[data-page="${page}"]`)?.getBoundingClientRect();
  if (!box) return;
  scroller.scrollBy({ top: box.top + box.height * down - scroller.getBoundingClientRect().top - air });
}
