import { easing, mayAnimate } from "./animation.ts";
import { escaped } from "./elements.ts";
import { type Amount, price } from "./formats.ts";
import { morph } from "./morph.ts";

interface PrimaryOptions {
  readonly label?: string;
  readonly usd?: Amount;
  readonly disabled?: boolean;
}

/** Shows that a press is being worked on, with other words if given. */
export function setPending(button: HTMLElement | null | undefined, on: boolean, label?: string): void {
  if (!button) return;
  const saved = button.dataset["label"];
  if (on && label !== undefined) {
    if (saved === undefined) button.dataset["label"] = button.innerHTML;
    setContent(button, escaped(label));
  } else if (!on && saved !== undefined) {
    setContent(button, saved);
    delete button.dataset["label"];
  }
  if (on) button.setAttribute("aria-busy", "true");
  else button.removeAttribute("aria-busy");
}

/** Writes the label of the page's main button, with what pressing it costs. */
export function setPrimary(
  button: HTMLButtonElement | null | undefined,
  { label, usd, disabled = false }: PrimaryOptions = {},
): void {
  if (!button) return;
  const cost = usd === undefined ? "" : ` <span class="zk-cost">${price(usd)}</span>`;
  setContent(button, escaped(label ?? button.dataset["base"]) + cost);
  button.disabled = disabled;
}

/** Replaces what an element holds, and fades the new content in. */
export function swap(element: HTMLElement | null | undefined, markup: string): void {
  if (!element || element.innerHTML === markup) return;
  element.innerHTML = markup;
  if (mayAnimate(element)) element.animate([{ opacity: 0 }, { opacity: 1 }], { duration: 200, easing });
}

function setContent(button: HTMLElement, markup: string): void {
  if (button.innerHTML === markup) return;
  morph(button, () => (button.innerHTML = markup), { width: true });
}
