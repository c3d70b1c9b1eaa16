import { mayAnimate } from "./animation.ts";
import { announce } from "./changes.ts";
import { toast } from "./toast.ts";

interface Picking {
  /** Whatever holds the items. */
  readonly container: HTMLElement;
  readonly items: readonly HTMLElement[];
  readonly mark: "aria-pressed" | "aria-checked";
  /** The most that may be picked; 0 is no limit. */
  readonly limit: number;
}

const orders = new WeakMap<HTMLElement, readonly HTMLElement[]>();

/** Picks an item, or gives it up again. False when the limit forbids another one. */
export function togglePick(item: HTMLElement, { container, items, mark, limit }: Picking): boolean {
  const before = inPickOrder(container, items, mark);
  const isPicked = before.includes(item);
  if (!isPicked && limit > 0 && before.length >= limit) {
    refuse(item, limit);
    return false;
  }
  const picked = isPicked ? before.filter((one) => one !== item) : [...before, item];
  orders.set(container, picked);
  item.setAttribute(mark, String(!isPicked));
  const values = picked.map(valueOf);
  announce(container, { value: valueOf(item), values, show: values.at(-1) });
  return true;
}

export function valueOf(item: HTMLElement): string | undefined {
  return item.dataset["value"];
}

/** The page may pick and unpick items itself: those come last, in the order in which they stand. */
function inPickOrder(
  container: HTMLElement,
  items: readonly HTMLElement[],
  mark: string,
): readonly HTMLElement[] {
  const picked = items.filter((item) => item.getAttribute(mark) === "true");
  const known = (orders.get(container) ?? []).filter((item) => picked.includes(item));
  return [...known, ...picked.filter((item) => !known.includes(item))];
}

function refuse(item: HTMLElement, limit: number): void {
  if (mayAnimate(item))
    item.animate({ translate: ["0", "-4px", "4px", "0"] }, { duration: 120, easing: "linear" });
  toast(`Pick up to ${limit}`);
}
