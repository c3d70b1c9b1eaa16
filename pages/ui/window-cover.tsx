import { type ReactNode, useLayoutEffect, useRef } from "react";
import { createPortal } from "react-dom";

interface Props {
  readonly label: string;
  readonly children: ReactNode;
}

/** Covers the window and every dialog in it. What is behind keeps its state, and answers to nothing. */
export function WindowCover({ label, children }: Props) {
  const ref = useRef<HTMLDialogElement>(null);
  useLayoutEffect(() => {
    const cover = ref.current;
    if (!cover) return undefined;
    const keep = (event: KeyboardEvent) => {
      // Escape would close this cover, and also a dialog behind it, which listens on the whole document.
      event.stopPropagation();
      if (event.key === "Escape") event.preventDefault();
    };
    cover.addEventListener("keydown", keep);
    cover.showModal();
    return () => {
      cover.removeEventListener("keydown", keep);
      // The browser then gives the focus back to what had it before.
      cover.close();
    };
  }, []);
  return createPortal(
    <dialog
      ref={ref}
      aria-label={label}
      tabIndex={-1}
      // A link in it would lead the page behind it elsewhere.
      onClickCapture={(event) => event.preventDefault()}
      className="m-0 size-full max-h-none max-w-none overflow-auto border-0 bg-canvas p-0 text-fg outline-none"
    >
      {children}
    </dialog>,
    document.body,
  );
}
