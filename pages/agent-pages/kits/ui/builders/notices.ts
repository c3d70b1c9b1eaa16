import { icon } from "../icons.ts";

interface Empty {
  readonly icon?: string;
  readonly title?: string;
  readonly text?: string;
  readonly action?: string;
}

interface Failure {
  readonly text: string;
  readonly detail?: string;
  /** What the button says; empty for no button. */
  readonly action?: string;
}

export function empty({ icon: name = "layers", title = "", text = "", action }: Empty): string {
  const button = action ? `<button type="button" class="zk-btn">${action}</button>` : "";
  return `<div class="zk-empty">${icon(name, 20)}<p class="zk-title">${title}</p><p>${text}</p>${button}</div>`;
}

export function error({ text, detail, action = "Retry" }: Failure): string {
  const more = detail ? `<span>${detail}</span>` : "";
  const button = action
    ? `<button type="button" class="zk-btn zk-sm">${icon("retry", 14)}${action}</button>`
    : "";
  return `<div class="zk-error" role="alert"><span class="zk-state" data-state="failed"></span><p>${text}${more}</p>${button}</div>`;
}
