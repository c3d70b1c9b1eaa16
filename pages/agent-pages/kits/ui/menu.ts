/*
 * Shows one floating menu at a time and remembers it, with its anchor, in a variable that all
 * functions here share. Opening closes the previous menu first, then builds, places and records
 * the new one. A pick, a press outside or Escape closes it again, the last two only once
 * listenForMenuClosing has been called.
 */
import { elementFrom } from "./elements.ts";

interface MenuOptions {
  readonly onPick?: (value: string, item: HTMLElement) => void;
  readonly align?: "left" | "right";
}

const edge = 8;
const gap = 6;
const leavingMs = 150;
let open: { readonly menu: HTMLElement; readonly anchor: HTMLElement } | undefined;

/** Opens a menu at its anchor. A second press on the anchor closes it. */
export function openMenu(
  anchor: HTMLElement,
  markup: string,
  { onPick, align = "left" }: MenuOptions = {},
): HTMLElement | undefined {
  // Has to be read before closeMenu, which forgets the open menu.
  const wasOwn = open?.anchor === anchor;
  closeMenu();
  if (wasOwn) return undefined;
  const menu = elementFrom(`<div class="zk-menu zk-scope" role="menu">${markup}</div>`);
  menu.style.position = "fixed";
  document.body.append(menu);
  place(menu, anchor, align);
  anchor.setAttribute("aria-expanded", "true");
  // Whoever opened it by keyboard goes on in it, and comes back when it closes.
  if (anchor.matches(":focus-visible")) menu.querySelector<HTMLElement>("[data-value]")?.focus();
  menu.addEventListener("click", (event) => {
    const item = (event.target as Element).closest<HTMLElement>("[data-value]");
    if (!item) return;
    onPick?.(item.dataset["value"]!, item);
    // The callback may have opened another menu by now, and that one has to stay.
    if (open?.menu === menu) closeMenu();
  });
  open = { menu, anchor };
  return menu;
}

export function closeMenu(): void {
  if (!open) return;
  const { menu, anchor } = open;
  // The menu counts as closed at once, though its element stays in the page for another 150 ms.
  open = undefined;
  anchor.setAttribute("aria-expanded", "false");
  if (menu.contains(document.activeElement)) anchor.focus();
  menu.toggleAttribute("data-leaving", true);
  setTimeout(() => menu.remove(), leavingMs);
}

export function listenForMenuClosing(): void {
  document.addEventListener("pointerdown", ({ target }) => {
    // A press on the anchor is left to openMenu. If it closed the menu here, openMenu would find
    // none and open it again.
    if (open && !open.menu.contains(target as Node) && !open.anchor.contains(target as Node)) closeMenu();
  });
  document.addEventListener("keydown", (event) => {
    if (event.key !== "Escape" || !open) return;
    // The app would take it for a wish to leave the page.
    event.preventDefault();
    closeMenu();
  });
}

function place(menu: HTMLElement, anchor: Element, align: "left" | "right"): void {
  const around = anchor.getBoundingClientRect();
  const { offsetWidth: width, offsetHeight: height } = menu;
  const wanted = align === "right" ? around.right - width : around.left;
  const left = Math.max(edge, Math.min(wanted, innerWidth - edge - width));
  const below = around.bottom + gap;
  const fits = below + height <= innerHeight - edge;
  // In a window 600 high, a menu 200 high under an anchor from 470 to 500 would end at 706, past
  // 592, so it goes above, at 264.
  const top = fits ? below : Math.max(edge, around.top - gap - height);
  Object.assign(menu.style, { left: `${left}px`, top: `${top}px` });
  menu.style.setProperty("--origin", align === "right" ? "top right" : "top left");
}
