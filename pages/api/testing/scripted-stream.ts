import type { DescMessage, MessageInitShape, MessageShape } from "@bufbuild/protobuf";
import { create } from "@bufbuild/protobuf";

/** A server stream whose messages, failures and ends a test decides, one connection after another. */
export function scriptedStream<Request, Schema extends DescMessage>(schema: Schema) {
  const requests: Request[] = [];
  let current: Connection<MessageShape<Schema>> | undefined;
  return {
    /** What each connection asked for. */
    requests,
    open: (
      request: Request,
      options?: { readonly signal?: AbortSignal },
    ): AsyncIterable<MessageShape<Schema>> => {
      requests.push(request);
      const connection = new Connection<MessageShape<Schema>>();
      current = connection;
      options?.signal?.addEventListener("abort", () => connection.fail(options.signal?.reason));
      return connection.messages();
    },
    async send(message: MessageInitShape<Schema>): Promise<void> {
      current?.push(create(schema, message));
      await turn();
    },
    async fail(error: unknown): Promise<void> {
      current?.fail(error);
      await turn();
    },
  };
}

class Connection<Message> {
  readonly #events: (() => Message)[] = [];
  #wake: (() => void) | undefined;

  push(message: Message): void {
    this.#add(() => message);
  }

  fail(error: unknown): void {
    this.#add(() => {
      throw error;
    });
  }

  async *messages(): AsyncGenerator<Message> {
    for (;;) {
      const event = this.#events.shift();
      if (event) yield event();
      else await new Promise<void>((resolve) => (this.#wake = resolve));
    }
  }

  #add(event: () => Message): void {
    this.#events.push(event);
    this.#wake?.();
  }
}

/** Lets readers take what was sent; only promises, so that it works under a fake clock. */
async function turn(): Promise<void> {
  for (let step = 0; step < 20; step++) await Promise.resolve();
}
