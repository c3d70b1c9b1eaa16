import { useLayoutEffect } from "react";

/** Tells the layout how much room the platform's scroll bars take: none where they lie over the content. */
export function useScrollbarWidth(): void {
  useLayoutEffect(() => {
    const box = document.createElement("div");
    box.style.cssText =
      "position:absolute;visibility:hidden;width:100px;height:100px;overflow:scroll;scrollbar-gutter:stable";
    document.body.append(box);
    const width = box.offsetWidth - box.clientWidth;
    box.remove();
    document.documentElement.style.setProperty("--scrollbar-width", `${width}px`);
  }, []);
}
