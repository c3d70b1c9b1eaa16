import { type ReactNode, useLayoutEffect, useRef } from "react";
import { createPortal } from "react-dom";

type Props = { readonly label: string; readonly children: ReactNode };

/** Covers the window and every dialog in it. What is behind keeps its state, and answers to nothing. */
export function WindowCover({ label, children }: Props) {
  const ref = useRef<HTMLDialogElement>(null);
  useLayoutEffect(() => {
    const cover = ref.current;
    if (!cover) return undefined;
    const keep = (event: KeyboardEvent) => {
      // Dialogs behind listen for Escape everywhere, and it would close this one.
      event.stopPropagation();
      if (event.key === "Escape") event.preventDefault();
    };
    cover.addEventListener("keydown", keep);
    cover.showModal();
    return () => {
      cover.removeEventListener("keydown", keep);
      // Gives the keys back to what had them.
      cover.close();
    };
  }, []);
  return createPortal(
    <dialog
      ref={ref}
      aria-label={label}
      tabIndex={-1}
      // Its links would change the place behind it.
      onClickCapture={(event) => event.preventDefault()}
      className="m-0 size-full max-h-none max-w-none overflow-auto border-0 bg-canvas p-0 text-fg outline-none"
    >
      {children}
    </dialog>,
    document.body,
  );
}
