import { fromJson, type JsonValue } from "@bufbuild/protobuf";
import { ValueSchema } from "@bufbuild/protobuf/wkt";
import type { QueryClient } from "@tanstack/react-query";
import { underOneId } from "~/pages/api/repeat.ts";
import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import type { Repository } from "~/pages/repositories/branches.ts";
import { selectorOf } from "~/pages/repositories/selectors.ts";
import { answerTextLimit } from "~/pages/threads/log/answer-text.ts";
import type { SessionClient } from "~/pages/threads/session-client.ts";
import type { FrameCall } from "../protocol/messages.ts";
import { isInUiScope, scopeRefusalText } from "../protocol/ui-scope.ts";
import { FrameRefusal } from "./frame-refusal.ts";
import { pageReadCap, pageReadResult, readPageFile } from "./page-file.ts";
import { readPresented } from "./presented-reads.ts";
import type { OpenQuestion, PageOfAgent } from "./shown-page.ts";
import { markUiDraftSent, readUiDraft, saveUiDraft } from "./ui-drafts.ts";

export const sendingAnswerText = "Sending your answer…";

/** What a page's calls reach of the app. */
export interface PageReach extends PageOfAgent {
  readonly client: SessionClient;
  readonly repository: Repository;
  readonly cache: QueryClient;
  /** The branch with the files as they are now. */
  readonly branchId: string;
  /** Under which the device keeps what the person entered; empty while there is no place for it. */
  readonly draftKey: string;
  /** Absent where files don't open beside the page. */
  readonly openFile: ((path: string) => void) | undefined;
}

interface PagePlace extends PageReach {
  /** The revision at which the page reads its files; without it, it reads them as they are now. */
  readonly readsAt?: string;
  /** The question that the page answers. */
  readonly question?: OpenQuestion | undefined;
  readonly confirm: (text: string) => Promise<boolean>;
  /** Tells the person how it goes. */
  readonly tell: (text: string) => void;
}

/** Does what a page has asked for, and gives what the page gets to know of it. */
export async function serveCall(place: PagePlace, call: FrameCall, signal: AbortSignal): Promise<unknown> {
  const { method, params } = call;
  switch (method) {
    case "zumo.read": {
      const { path } = params;
      if (!isInUiScope(place.ui, path)) throw new FrameRefusal(scopeRefusalText(place.ui));
      return pageReadResult(path, await readFor(place, path, signal));
    }
    case "zumo.open":
      if (!isInUiScope(place.ui, params.path)) throw new FrameRefusal(scopeRefusalText(place.ui));
      if (!place.openFile) throw new FrameRefusal("files don’t open as tabs here");
      place.openFile(normalizeWorkspacePath(params.path));
      place.tell(`Opened ${params.path}`);
      return null;
    case "zumo.answer":
      return answer(place, params, signal);
    case "zumo.ask":
      place.tell(`Sending “${params.text}” to the task…`);
      await sendAsAnswer(place, () => send(place, { text: params.text, fromPage: true }, signal));
      place.tell(`Sent “${params.text}” to the task as your message.`);
      return null;
    case "zumo.save":
      if (!place.draftKey) throw new FrameRefusal("these files aren’t available");
      if (!saveUiDraft(place.draftKey, params.value))
        throw new FrameRefusal("this browser has no room to keep it");
      return null;
    case "zumo.submit": {
      const { text, value } = params;
      place.tell(`Sending “${text}” to the task…`);
      const draft = readUiDraft(place.draftKey);
      await send(place, { text, ui: place.ui, value }, signal);
      if (draft) markUiDraftSent(place.draftKey, draft.at);
      place.tell(`Sent “${text}” to the task.`);
      return null;
    }
    case "zumo.confirm":
      return place.confirm(params.text);
    default:
      return method satisfies never;
  }
}

function readFor(place: PagePlace, path: string, signal: AbortSignal): Promise<Blob> {
  const { repository, readsAt: revisionId = "", cache } = place;
  const read = () => readPageFile(repository, selectorOf(place, revisionId), path, pageReadCap(path), signal);
  return revisionId ? readPresented(cache, { repository, revisionId }, path, read) : read();
}

async function answer(
  place: PagePlace,
  { value, text }: { readonly value: JsonValue; readonly text?: string },
  signal: AbortSignal,
): Promise<null> {
  const { workspaceId, client, question } = place;
  place.tell(sendingAnswerText);
  await sendAsAnswer(place, () =>
    client.answerQuestion(
      {
        workspaceId,
        questionId: question!.id,
        answer: (text ?? JSON.stringify(value)).slice(0, answerTextLimit),
        value: fromJson(ValueSchema, value),
      },
      { signal },
    ),
  );
  place.tell("Sent your answer. The task continues.");
  question!.onDone();
  return null;
}

/** A question is answered once, wherever it shows. The page hears why its answer didn't go through. */
function sendAsAnswer({ question }: PagePlace, sendIt: () => Promise<unknown>): Promise<unknown> {
  return new Promise((resolve, reject) => {
    const sendAndTell = (): Promise<unknown> => {
      const sent = sendIt();
      sent.then(resolve, reject);
      return sent;
    };
    void question!
      .answer(sendAndTell)
      .then((isDone) => isDone || reject(new FrameRefusal("another answer is on its way")));
  });
}

interface PageMessage {
  readonly text: string;
  readonly fromPage?: boolean;
  readonly ui?: string;
  readonly value?: JsonValue;
}

function send({ workspaceId, sessionId, client }: PageReach, message: PageMessage, signal: AbortSignal) {
  const { value, ...rest } = message;
  const more = value === undefined ? {} : { value: fromJson(ValueSchema, value) };
  return underOneId(JSON.stringify([sessionId, message]), (requestId) =>
    client.sendMessage({ workspaceId, sessionId, requestId, ...rest, ...more }, { signal }),
  );
}
