import { fillSlider } from "./controls.ts";
import { elementFrom, findAll } from "./elements.ts";
import { fitFacts } from "./facts.ts";
import { bindHero, bindHeroMedia } from "./heroes.ts";
import { icon } from "./icons.ts";
import { isModelFile, mountModel } from "./models/mount.ts";
import { writeRange } from "./trim.ts";

/** Turns markup into live parts. What was bound before is left as it is. */
export function bind(root: ParentNode = document): void {
  for (const wave of takeNew(".zk-wave[data-peaks]", "data-bound", root)) drawPeaks(wave);
  for (const slider of findAll("input.zk-slider", root)) fillSlider(slider as HTMLInputElement);
  for (const place of findAll("i[data-icon]", root)) {
    const { icon: name, size } = place.dataset;
    place.replaceWith(elementFrom(icon(name!, size, place.className)));
  }
  for (const line of takeNew(".zk-meta", "data-fit", root)) followSize(line);
  for (const trim of takeNew(".zk-trim", "data-bound", root)) writeRange(trim);
  for (const element of findAll(":is([data-model], [data-look]):not(img, [data-mounted])", root)) {
    if (!isModelFile(element.dataset["model"]) && !isModelFile(element.dataset["look"])) continue;
    element.toggleAttribute("data-mounted", true);
    void mountModel(element);
  }
  for (const dock of takeNew(".zk-dock", "data-bound", root)) followDock(dock);
  for (const hero of takeNew(".zk-hero", "data-ar-read", root)) bindHero(hero);
  for (const media of takeNew(".zk-hero > :is(img, video)", "data-aspect-set", root)) bindHeroMedia(media);
}

/** Binds the page when it is there, and again after whatever changes in it. */
export function keepBound(): void {
  let isPlanned = false;
  const changes = new MutationObserver((records) => {
    const lines = new Set(records.map(({ target }) => fittedLineAround(target)));
    for (const line of lines) if (line) fitFacts(line);
    if (isPlanned) return;
    isPlanned = true;
    requestAnimationFrame(() => {
      isPlanned = false;
      bind();
    });
  });
  const start = () => {
    bind();
    // The right letters are wider or narrower than those that stood in for them.
    void window.zumo.fonts().then(() => findAll(".zk-meta[data-fit]").forEach(fitFacts));
    changes.observe(document.documentElement, { childList: true, characterData: true, subtree: true });
  };
  if (document.readyState === "loading") document.addEventListener("DOMContentLoaded", start, { once: true });
  else start();
}

function takeNew(selector: string, mark: string, root: ParentNode): readonly HTMLElement[] {
  const found = findAll(selector, root).filter((element) => !element.hasAttribute(mark));
  for (const element of found) element.toggleAttribute(mark, true);
  return found;
}

function drawPeaks(wave: HTMLElement): void {
  const peaks = wave.dataset["peaks"]!;
  const bars = (peaks ? peaks.split(",") : []).map((text) => {
    const bar = document.createElement("i");
    const peak = Number(text);
    if (!Number.isNaN(peak)) bar.style.setProperty("--p", String(Number(Math.max(0.04, peak).toFixed(2))));
    return bar;
  });
  wave.replaceChildren(...bars);
}

const sizes = new ResizeObserver((entries) => {
  for (const { target } of entries)
    for (const line of findAll(".zk-meta[data-fit]", target)) if (boxOf(line) === target) fitFacts(line);
});

/** Fits a fact line whenever the box around it changes its size. */
function followSize(line: HTMLElement): void {
  const box = boxOf(line);
  if (box) sizes.observe(box);
}

/** A float is as wide as what it holds, so there the box around the float decides. */
function boxOf(line: HTMLElement): Element | null {
  return line.parentElement?.closest(".zk-float")?.parentElement ?? line.parentElement;
}

function fittedLineAround(node: Node): HTMLElement | null {
  const element = node instanceof Element ? node : node.parentElement;
  return element?.closest<HTMLElement>(".zk-meta[data-fit]") ?? null;
}

/** Marks a dock while it sticks to the foot of the window, over what is still to come. */
function followDock(dock: HTMLElement): void {
  const sentinel = elementFrom('<div class="zk-sentinel"></div>');
  dock.after(sentinel);
  // Takes no room, not even a gap.
  const { rowGap } = getComputedStyle(dock.parentElement!);
  sentinel.style.marginTop = `-${Number.parseFloat(rowGap) || 0}px`;
  new IntersectionObserver((entries) => {
    dock.toggleAttribute("data-stuck", !entries.at(-1)!.isIntersecting);
  }).observe(sentinel);
}
