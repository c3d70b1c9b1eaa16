import { elementFrom, find } from "./elements.ts";

interface ToastOptions {
  readonly action?: string;
  readonly onAction?: () => void;
  readonly ms?: number;
}

const leavingMs = 170;

/** Says something at the foot of the page for a moment. */
export function toast(message: string, { action, onAction, ms = 3200 }: ToastOptions = {}): HTMLElement {
  const button = action ? `<button type="button" class="zk-btn zk-sm">${action}</button>` : "";
  const shown = elementFrom(
    `<div class="zk-toast zk-scope" role="status"><span>${message}</span>${button}</div>`,
  );
  const dismiss = () => {
    clearTimeout(timer);
    shown.toggleAttribute("data-leaving", true);
    setTimeout(() => shown.remove(), leavingMs);
  };
  const timer = setTimeout(dismiss, ms);
  const act = () => {
    onAction?.();
    dismiss();
  };
  find("button", shown)?.addEventListener("click", act, { once: true });
  document.body.append(shown);
  return shown;
}
