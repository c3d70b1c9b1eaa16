import { type Context, use, useLayoutEffect, useState, useSyncExternalStore } from "react";
import { createListeners } from "./listeners.ts";

/**
 * A value of which every row of a long list reads a little. There may be thousands of rows: only those whose part
 * changed are drawn again.
 */
export class SharedValue<Value> {
  #current: Value;
  readonly #readers = createListeners();

  constructor(value: Value) {
    this.#current = value;
  }

  readonly read = (): Value => this.#current;
  readonly subscribe = this.#readers.add;

  /** For who reads from now on. */
  set(value: Value): void {
    this.#current = value;
  }

  /** For who has read before, too. */
  announce(value: Value): void {
    this.#current = value;
    this.#readers.tell();
  }
}

/** Shares a value of this view with what stands in it. */
export function useSharing<Value>(value: Value): SharedValue<Value> {
  const [shared] = useState(() => new SharedValue(value));
  // Rows that are drawn for the first time in this very pass must find the new value.
  shared.set(value);
  useLayoutEffect(() => shared.announce(value), [shared, value]);
  return shared;
}

/** Part of a shared value. `select` must give the same value again while nothing that it reads has changed. */
export function useShared<Value, Selected>(
  context: Context<SharedValue<Value>>,
  select: (value: Value) => Selected,
): Selected {
  const shared = use(context);
  const read = () => select(shared.read());
  return useSyncExternalStore(shared.subscribe, read, read);
}
