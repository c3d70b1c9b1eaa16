import type { PagePort } from "~/packages/engine/page-server.ts";
import type { Answer, AskType, FromEngine } from "~/src/shared/engine-messages.ts";

/** The main process as the engine sees it. */
export interface MainProcess {
  post(message: FromEngine): void;
  /** Asks for something only the main process can do. It has no time limit. */
  ask(type: AskType, text: string): Promise<string>;
  /** Settles the ask that this message answers. */
  answer(message: Answer): void;
}

export function connectMainProcess(post: (message: FromEngine) => void): MainProcess {
  const waiting = new Map<number, (answer: Answer) => void>();
  let lastId = 0;
  return {
    post,
    ask: (type, text) =>
      new Promise((resolve, reject) => {
        lastId += 1;
        waiting.set(lastId, (answer) => {
          if (answer.text !== undefined) resolve(answer.text);
          else reject(new Error(answer.error ?? `main could not answer ${type}`));
        });
        post({ type, id: lastId, text });
      }),
    answer: (message) => {
      waiting.get(message.id)?.(message);
      waiting.delete(message.id);
    },
  };
}

/** A message port as the desktop framework hands it to this process. */
export interface ProcessMessagePort {
  on(event: "message", listener: (event: { readonly data: unknown }) => void): unknown;
  on(event: "close", listener: () => void): unknown;
  postMessage(message: unknown): void;
  start(): void;
}

export function adapt(port: ProcessMessagePort): PagePort {
  return {
    postMessage: (message) => port.postMessage(message),
    addEventListener: (type, listener) => {
      if (type === "message") port.on("message", listener);
      else port.on("close", () => listener({}));
    },
    start: () => port.start(),
  };
}
