const mostSessions = 50;

/** What the screen remembers of the sessions shown last. */
export class RecentValues<Value> {
  readonly #values = new Map<string, Value>();

  get(sessionId: string): Value | undefined {
    return this.#values.get(sessionId);
  }

  /** A session that is remembered again is the newest, and the oldest one goes. */
  set(sessionId: string, value: Value): void {
    this.#values.delete(sessionId);
    this.#values.set(sessionId, value);
    const [oldest] = this.#values.keys();
    if (this.#values.size > mostSessions && oldest !== undefined) this.#values.delete(oldest);
  }
}
