/** Hands over each message of a stream until the signal aborts. */
export async function readStream<Message>(
  stream: AsyncIterable<Message>,
  signal: AbortSignal,
  heard: () => void,
  handle: (message: Message) => void,
): Promise<void> {
  for await (const message of stream) {
    // What was already on its way when the follower left is nobody's any more.
    signal.throwIfAborted();
    heard();
    handle(message);
  }
}
