/** Opens a stream, whose end for good it reports, and gives what closes it. */
export type StartStream = (ended: () => void) => () => void;

interface StreamRecord {
  /** How many views use it. */
  views: number;
  /** No stream is running for it. */
  ended: boolean;
  stop: () => void;
}

interface Lifecycle {
  /** Before the first view's stream opens. */
  readonly opened?: () => void;
  /** After the last view left. */
  readonly closed?: () => void;
}

/** Streams by key, each shared by every view that needs it and closed when the last one leaves. */
export class SharedStreams {
  readonly #records = new Map<string, StreamRecord>();

  has(key: string): boolean {
    return this.#records.has(key);
  }

  /** Gives what leaves again. A stream that ended for good starts anew for a new view. */
  join(key: string, start: StartStream, { opened, closed }: Lifecycle = {}): () => void {
    const record = this.#records.get(key) ?? { views: 0, ended: true, stop: () => undefined };
    if (!this.#records.has(key)) {
      this.#records.set(key, record);
      opened?.();
    }
    if (record.ended) run(record, start);
    record.views += 1;
    return () => {
      record.views -= 1;
      if (record.views > 0) return;
      record.stop();
      this.#records.delete(key);
      closed?.();
    };
  }

  restart(key: string, start: StartStream): void {
    const record = this.#records.get(key);
    if (!record) return;
    record.stop();
    run(record, start);
  }
}

function run(record: StreamRecord, start: StartStream): void {
  record.ended = false;
  record.stop = start(() => {
    record.ended = true;
  });
}
