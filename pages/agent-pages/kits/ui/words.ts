import { easing, mayAnimate } from "./animation.ts";
import { elementFrom, escaped } from "./elements.ts";
import { morph } from "./morph.ts";

interface WordsOptions {
  /** A sheen runs over the letters. */
  readonly live?: boolean;
  /** Resizes with the phrase. */
  readonly morph?: HTMLElement;
  /** Fades only. */
  readonly still?: boolean;
}

const removalMs = 380;

/** Puts a phrase in the place of another, which slides out as the new one slides in. */
export function words(
  element: HTMLElement,
  text: string,
  { live = false, morph: resized, still = false }: WordsOptions = {},
): void {
  const holder = holderIn(element);
  const old = holder.lastElementChild as HTMLElement | null;
  if (old?.dataset["text"] === text && old.classList.contains("zk-shimmer-text") === live) return;
  const phrase = elementFrom(phraseMarkup(text, live));
  const change = (run: () => void) => (resized ? morph(resized, run, { width: true }) : run());

  if (!old || !mayAnimate(holder)) {
    change(() => holder.replaceChildren(phrase));
    return;
  }
  const timing = { duration: still ? 200 : 360, easing, fill: "both" } as const;
  const away = (y: string) => ({ opacity: 0, translate: still ? "0 0" : `0 ${y}` });
  old.style.width = `${old.getBoundingClientRect().width + 0.5}px`;
  for (const animation of old.getAnimations()) animation.cancel();
  old.toggleAttribute("data-leaving", true);
  old.animate([{ opacity: 1, translate: "0 0" }, away("-60%")], timing);
  change(() => holder.append(phrase));
  phrase.animate([away("60%"), { opacity: 1, translate: "0 0" }], { ...timing, fill: "backwards" });
  setTimeout(() => change(() => old.remove()), removalMs);
}

/** One phrase, as `words` finds and replaces it. */
export function phraseMarkup(text: string, live = false): string {
  return `<span data-text="${escaped(text)}"${live ? ' class="zk-shimmer-text"' : ""}>${text}</span>`;
}

function holderIn(element: HTMLElement): HTMLElement {
  if (element.classList.contains("zk-words")) return element;
  const known = element.querySelector<HTMLElement>(":scope > .zk-words");
  if (known) return known;
  const holder = elementFrom('<span class="zk-words"></span>');
  element.replaceChildren(holder);
  return holder;
}
