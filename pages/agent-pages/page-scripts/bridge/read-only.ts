import { pageState } from "./page-state.ts";

const controls = "input, button, select, textarea";
const opensOnly = /^\s*zumo\.open\(\s*(?:'[^'"\\]*'|"[^'"\\]*")\s*\)\s*;?\s*$/;

let isOn = false;

/** Switches everything off that could change something, once the page may no longer act. There is no way back. */
export function keepReadOnly(): void {
  if (pageState().live || isOn || !document.body) return;
  isOn = true;
  disableControls();
  new MutationObserver(disableControls).observe(document.body, { subtree: true, childList: true });
}

/** For what came in since. */
export function keepReadOnlyNow(): void {
  if (isOn) disableControls();
}

/** They stay in their place, so that screen readers still find what they say. */
function disableControls(): void {
  for (const control of document.body.querySelectorAll<HTMLInputElement>(controls))
    if (!control.disabled && !opensOnly.test(control.getAttribute("onclick") ?? "")) control.disabled = true;
  for (const editor of document.body.querySelectorAll<HTMLElement>("[contenteditable]"))
    if (editor.contentEditable !== "false") editor.contentEditable = "false";
}
