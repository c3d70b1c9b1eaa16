import type { IncomingMessage, ServerResponse } from "node:http";
import { Code, ConnectError, type ConnectRouter, createConnectRouter } from "@connectrpc/connect";
import {
  compressionBrotli,
  compressionGzip,
  universalRequestFromNodeRequest,
  universalResponseToNodeResponse,
} from "@connectrpc/connect-node";

type Answer = (request: IncomingMessage, response: ServerResponse) => void;

interface Calls extends NonNullable<Parameters<typeof createConnectRouter>[0]> {
  readonly routes: (router: ConnectRouter) => void;
  /** Under which the services answer. */
  readonly prefix: string;
  /** Answers everything else. */
  readonly otherwise: Answer;
}

/**
 * Answers the calls of services. Unlike the library's own adapter it says nothing of clients that leave in the middle
 * of an answer: windows close, apps quit and tests end.
 */
export function answerCalls({ routes, prefix, otherwise, ...options }: Calls): Answer {
  const router = createConnectRouter({ acceptCompression: [compressionGzip, compressionBrotli], ...options });
  routes(router);
  const handlers = new Map(router.handlers.map((handler) => [prefix + handler.requestPath, handler]));
  return (request, response) => {
    const handler = handlers.get(request.url?.split("?", 1)[0] ?? "");
    if (!handler) {
      otherwise(request, response);
      return;
    }
    handler(universalRequestFromNodeRequest(request, response, undefined, undefined))
      .then((answer) => universalResponseToNodeResponse(answer, response))
      .catch((error: unknown) => {
        const hasLeft = request.socket.destroyed || ConnectError.from(error).code === Code.Aborted;
        if (!hasLeft) console.error(`${handler.service.typeName}/${handler.method.name} failed`, error);
      });
  };
}
