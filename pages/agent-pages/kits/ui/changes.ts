/** What a control tells the page of a choice. */
interface Change {
  /** What changed. */
  readonly value: unknown;
  /** All that is picked now, the oldest pick first. */
  readonly values?: readonly unknown[];
  /** What the page should show now; nothing when all picks are gone. */
  readonly show?: unknown;
}

/** The one event that pages listen for. */
export function announce(control: Element, { value, values = [value], show }: Change): void {
  control.dispatchEvent(new CustomEvent("zk-change", { bubbles: true, detail: { value, values, show } }));
}
