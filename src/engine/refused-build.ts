import type { Interceptor } from "@connectrpc/connect";
import { errorCode } from "~/packages/agreed/retry-after.ts";

interface BuildRefusals {
  readonly interceptor: Interceptor;
  readonly onRefused: (listener: () => void) => void;
}

/** Tells when the API refuses this build as too old. */
export function buildRefusals(): BuildRefusals {
  const listeners: (() => void)[] = [];
  const notice = (error: unknown): unknown => {
    if (errorCode(error) === "app_update_required") for (const listener of listeners) listener();
    return error;
  };
  return {
    onRefused: (listener) => void listeners.push(listener),
    interceptor: (next) => async (request) => {
      try {
        const response = await next(request);
        return response.stream ? { ...response, message: passOn(response.message, notice) } : response;
      } catch (error) {
        throw notice(error);
      }
    },
  };
}

async function* passOn<T>(
  messages: AsyncIterable<T>,
  notice: (error: unknown) => unknown,
): AsyncGenerator<T> {
  try {
    yield* messages;
  } catch (error) {
    throw notice(error);
  }
}
