// First: it decides which rules win over which.
import "~/pages/ui/styles.css";
import { create } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { notifyManager, QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { createMemoryHistory, createRootRoute, createRouter, RouterProvider } from "@tanstack/react-router";
import { createRoot } from "react-dom/client";
import {
  SessionSchema,
  WatchSessionResponseSchema,
  type WatchSessionResponse,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { ThreadView } from "~/pages/conversation/chat/thread-view.tsx";
import { type SessionClient, SessionClientContext } from "~/pages/threads/session-client.ts";
import { TooltipProvider } from "~/pages/ui/tooltip.tsx";

declare global {
  /** Shows a chat with so many messages. */
  var openLongChat: (messages: number) => void;
  /** Writes three texts for so many frames: as answers of the agent, or into plain text nodes of the same list. */
  var writeTexts: (into: "answers" | "plain", frames: number) => Promise<void>;
  /** How often the chat itself was drawn. */
  var chatRenders: number;
}

const writers = ["one", "two", "three"];
const words =
  "The light comes in **low**, and the glaze shows its depth without a lamp. " +
  "Pour the water at the last moment, because good steam lasts about twenty seconds.\n\n" +
  "- a table by the window\n- two cups, one in use\n- nothing else\n\n";
const piece = 12;
const turn = { id: "turn", state: "running" };

const messages: WatchSessionResponse[] = [];
let pieces = 0;
let wake = (): void => undefined;
globalThis.chatRenders = 0;

function tell(
  body: NonNullable<Parameters<typeof create<typeof WatchSessionResponseSchema>>[1]>["body"],
): void {
  messages.push(create(WatchSessionResponseSchema, { body: body! }));
  wake();
}

async function* watchSession(): AsyncGenerator<WatchSessionResponse> {
  for (;;) {
    yield* messages.splice(0);
    await new Promise<void>((resolve) => {
      wake = resolve;
    });
  }
}

globalThis.openLongChat = (count) => {
  // As the app does.
  notifyManager.setScheduler(queueMicrotask);
  const entries = Array.from({ length: count }, (_, index) => ({
    seq: BigInt(index + 1),
    turnId: `turn ${Math.floor(index / 2)}`,
    createdAt: timestampFromMs(Date.now() - (count - index) * 60_000),
    body: {
      case: "message" as const,
      value: {
        messageId: `message ${index}`,
        role: index % 2 ? "agent" : "user",
        text: index % 2 ? `Better than before. Take ${index} has **softer edges**.` : `How is take ${index}?`,
      },
    },
  }));
  tell({ case: "entries", value: { entries, nextSeq: BigInt(count), caughtUp: true } });
  tell({ case: "view", value: { session: { id: "chat", main: true, turn } } });
  // Whoever draws the chat asks for its session.
  const session = new Proxy(create(SessionSchema, { id: "chat", main: true, turn }), {
    get(target, key) {
      if (key === "main") globalThis.chatRenders += 1;
      return Reflect.get(target, key);
    },
  });
  const host = document.body.appendChild(document.createElement("div"));
  host.style.height = "100vh";
  const Chat = () => (
    <QueryClientProvider client={new QueryClient()}>
      <SessionClientContext value={{ watchSession } as unknown as SessionClient}>
        <TooltipProvider>
          <ThreadView workspaceId="" session={session} draftKey="chat" name="Zumo" />
        </TooltipProvider>
      </SessionClientContext>
    </QueryClientProvider>
  );
  const routeTree = createRootRoute({ component: Chat });
  const history = createMemoryHistory();
  createRoot(host).render(<RouterProvider router={createRouter({ routeTree, history }) as never} />);
};

globalThis.writeTexts = async (into, frames) => {
  const write = into === "answers" ? writeAnswers : (writePlain ??= plainWriter());
  for (let frame = 0; frame < frames; frame++) {
    await new Promise(requestAnimationFrame);
    performance.mark("frame");
    pieces += 1;
    const at = (pieces * piece) % words.length;
    write(words.slice(at, at + piece));
  }
};

function writeAnswers(text: string): void {
  for (const messageId of writers)
    tell({
      case: "delta",
      value: {
        turnId: turn.id,
        messageId,
        attempt: `first of ${messageId}`,
        seq: BigInt(pieces),
        kind: "text",
        text,
      },
    });
}

let writePlain: typeof writeAnswers | undefined;

/** The same list with three texts at its end, which stays in view as it does in the chat. */
function plainWriter(): typeof writeAnswers {
  const list = document.querySelector('[role="log"]')!;
  const copy = list.cloneNode(true) as HTMLElement;
  list.replaceWith(copy);
  const texts = writers.map(() => {
    const row = document.createElement("p");
    copy.append(row);
    return row.appendChild(new Text());
  });
  return (text) => {
    for (const one of texts) one.appendData(text);
    copy.scrollTop = copy.scrollHeight;
  };
}
