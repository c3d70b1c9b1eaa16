/*
 * Handles clicks, keys and slider input with single listeners on the document, and finds the
 * control by climbing from the event's target. That is why markup added at a later time needs no
 * binding. The pressed state lives in the ARIA attributes of the markup, not in variables here.
 * Single choices are marked and announced in this module, while choices of several go through
 * togglePick.
 */
import { announce } from "./changes.ts";
import { findAll } from "./elements.ts";
import { listenForPreviews } from "./hover-preview.ts";
import { togglePick, valueOf } from "./picks.ts";
import { listenForTrims } from "./trim.ts";

/** Makes the controls of the page work, also those that it adds later. */
export function listenForControls(): void {
  document.addEventListener("click", ({ target }) => {
    if (target instanceof Element) press(target);
  });
  document.addEventListener("keydown", (event) => {
    const { target, key } = event;
    // Only a key pressed on the checkbox element itself counts, so a link or button inside the row
    // keeps its own keys.
    if (!(target instanceof HTMLElement) || (key !== " " && key !== "Enter")) return;
    if (target.getAttribute("role") !== "checkbox") return;
    // Without this, the space bar would also scroll the page.
    event.preventDefault();
    target.click();
  });
  document.addEventListener("input", ({ target }) => {
    if (target instanceof HTMLInputElement && target.classList.contains("zk-slider")) fillSlider(target);
  });
  listenForPreviews();
  listenForTrims();
}

/** Fills the track up to the knob. */
export function fillSlider(slider: HTMLInputElement): void {
  const least = Number(slider.min || 0);
  const most = Number(slider.max || 100);
  // A range with no width would divide by zero, so it counts as empty. From 0 to 200, a value of
  // 50 gives 0.25, written as 25%.
  const share = most === least ? 0 : (Number(slider.value) - least) / (most - least);
  slider.style.setProperty("--v", `${share * 100}%`);
}

function press(target: Element): void {
  const segment = target.closest<HTMLElement>(".zk-seg > button");
  if (segment) chooseAmong([...segment.parentElement!.children], segment, segment.parentElement!);
  // Has to come before the chip, switch and checkbox steps, so that a refused pick can't change
  // any of them.
  if (!pressOption(target)) return;
  const chip = target.closest<HTMLElement>(".zk-filters > .zk-chip");
  if (chip) chooseAmong([...chip.parentElement!.children], chip, chip.parentElement!);
  const toggle = target.closest(".zk-switch");
  // Anything but "true", a missing attribute included, turns on.
  toggle?.setAttribute("aria-checked", String(toggle.getAttribute("aria-checked") !== "true"));
  pressCheckbox(target);
}

/**
 * Pressing the chosen item again keeps it chosen and announces it once more.
 */
function chooseAmong(items: readonly Element[], chosen: HTMLElement, control: Element): void {
  for (const item of items) item.setAttribute("aria-pressed", String(item === chosen));
  const value = valueOf(chosen);
  announce(control, { value, show: value });
}

/** False when the pick was refused: nothing else may come of that click. */
function pressOption(target: Element): boolean {
  const option = target.closest<HTMLElement>(".zk-option");
  const grid = option?.closest<HTMLElement>(".zk-pick-grid, .zk-grid");
  if (!option || !grid || option.getAttribute("aria-disabled") === "true") return true;
  const items = findAll(".zk-option", grid);
  // A grid without data-max takes one pick, and a new one replaces the old.
  const limit = Number(grid.dataset["max"] ?? 1);
  if (limit > 1) return togglePick(option, { container: grid, items, mark: "aria-pressed", limit });
  chooseAmong(items, option, grid);
  return true;
}

function pressCheckbox(target: Element): void {
  const box = target.closest<HTMLElement>('[role="checkbox"]');
  if (!box || box.getAttribute("aria-disabled") === "true") return;
  // Links and buttons in a row do their own work.
  const inner = target.closest("a, button");
  // A row that is itself a button still toggles, because then the inner element found is the box.
  if (inner && inner !== box && box.contains(inner)) return;
  // The search starts at the parent, so a data-max on the row itself is never taken for the limit
  // of its group.
  const container = box.parentElement?.closest<HTMLElement>("[data-max], .zk-list") ?? box.parentElement;
  if (!container) return;
  const items = findAll('[role="checkbox"]', container);
  togglePick(box, { container, items, mark: "aria-checked", limit: Number(container.dataset["max"] ?? 0) });
}
