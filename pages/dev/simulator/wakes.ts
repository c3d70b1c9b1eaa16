const lookAgainMs = 10_000;

/** Tells everybody who waits for a change that there is one. */
export class Wakes {
  readonly #waiting = new Set<() => void>();

  wake(): void {
    for (const wake of [...this.#waiting]) wake();
  }

  /** Gives the record that `read` finds, and every new one in its place, until the signal aborts. */
  async *follow<Found>(read: () => Found, signal: AbortSignal): AsyncGenerator<Found> {
    let sent: Found | undefined;
    while (!signal.aborted) {
      const found = read();
      if (found === sent) await this.#next(signal);
      else {
        sent = found;
        yield found;
      }
    }
  }

  /** Waits for a change, and looks again after a while even without one. */
  #next(signal: AbortSignal): Promise<void> {
    return new Promise((resolve) => {
      const wake = (): void => {
        this.#waiting.delete(wake);
        clearTimeout(timer);
        signal.removeEventListener("abort", wake);
        resolve();
      };
      const timer = setTimeout(wake, lookAgainMs);
      this.#waiting.add(wake);
      signal.addEventListener("abort", wake);
    });
  }
}
