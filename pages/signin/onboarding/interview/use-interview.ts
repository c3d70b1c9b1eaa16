import { Code, ConnectError } from "@connectrpc/connect";
import { type QueryClient, useMutation, useQueryClient } from "@tanstack/react-query";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import type {
  InterviewQuestion,
  InterviewTurnResponse,
  NotebookLine,
  OnboardingStepKind,
} from "~/packages/api/gen/zumo/user/v1/user_pb.ts";
import { userClient } from "~/pages/api/clients/user.ts";
import { noticeLoss } from "~/pages/api/repeat.ts";
import { useTypewriter } from "./use-typewriter.ts";

/** How long the first question waits for the person's site. */
const siteWaitMs = 8000;

interface TranscriptEntry {
  readonly who: "bot" | "me";
  readonly text: string;
}

interface Turn {
  readonly answer: string;
  readonly skip: boolean;
}

/** Without an answer, the service asks the question that is open, once more if need be. */
const onlyAsk: Turn = { answer: "", skip: false };

interface InterviewOptions {
  readonly botName: string;
  /** What can be asked of this person here. */
  readonly controls: readonly OnboardingStepKind[];
  /** Settles once the service has read the person's site. */
  readonly site: () => Promise<unknown>;
  readonly start: () => Promise<unknown>;
}

/** What the bot has said since the last answer. */
interface Speech {
  readonly words: string;
  readonly question?: InterviewQuestion;
  /** These were its last words. */
  readonly isClosing?: boolean;
}

const silence: Speech = { words: "" };

/** The talk between a newcomer and their bot. The service leads it, turn by turn. */
export function useInterview({ botName, controls, site, start }: InterviewOptions) {
  const queries = useQueryClient();
  const [transcript, setTranscript] = useState<readonly TranscriptEntry[]>([]);
  const [speech, setSpeech] = useState(silence);
  const [notebook, setNotebook] = useState<readonly NotebookLine[]>([]);
  const [readingSite, setReadingSite] = useState("");
  const shown = useRef<AbortController>(undefined);
  /** What another try sends. An answer that the service may have taken would answer the next question. */
  const again = useRef(onlyAsk);

  const take = ({ event }: InterviewTurnResponse) => {
    switch (event.case) {
      case "text":
        return setSpeech({ words: event.value });
      case "readingSite":
        return setReadingSite(event.value);
      case "notebook":
        return setNotebook(event.value.lines);
      case "question":
        return setSpeech({ words: event.value.text, question: event.value });
      case "closing":
        return setSpeech({ words: event.value, isClosing: true });
      case undefined:
        return undefined;
      default:
        return event satisfies never;
    }
  };
  const turn = useMutation({
    async mutationFn({ answer, skip }: Turn) {
      setSpeech(silence);
      again.current = { answer, skip };
      await start();
      const request = { answer, skip, agentName: botName, controls: [...controls] };
      const sendNoMore = () => {
        again.current = onlyAsk;
      };
      const listen = async () => {
        let isWhole = false;
        for await (const message of userClient.interviewTurn(request, { signal: shown.current?.signal })) {
          sendNoMore();
          isWhole ||= message.event.case === "question" || message.event.case === "closing";
          take(message);
        }
        // Nobody could go on from here, so the turn is tried again like a failed one.
        if (!isWhole) throw new Error("The turn ended without a question.");
      };
      await noticeLoss(listen, sendNoMore);
    },
    onError: (error) => startOver(error, queries),
    onSettled: () => setReadingSite(""),
  });

  const begin = useEffectEvent(() => turn.mutate(onlyAsk));
  const readSite = useEffectEvent(site);
  useEffect(() => {
    const leaving = new AbortController();
    shown.current = leaving;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const waited = new Promise((resolve) => (timer = setTimeout(resolve, siteWaitMs)));
    void Promise.race([readSite(), waited]).then(() => {
      clearTimeout(timer);
      if (!leaving.signal.aborted) begin();
    });
    return () => {
      clearTimeout(timer);
      leaving.abort();
    };
  }, []);

  const typed = useTypewriter(speech.words);
  const isSettled = typed === speech.words && !turn.isPending;
  const question = turn.isSuccess ? speech.question : undefined;
  const write = (...entries: readonly TranscriptEntry[]) => setTranscript([...transcript, ...entries]);
  return {
    transcript,
    typed,
    notebook,
    readingSite,
    /** The question that waits for its answer, once it has been spoken. */
    question: isSettled ? question : undefined,
    isClosing: !!speech.isClosing,
    isSettled,
    isBusy: turn.isPending,
    hasBegun: !turn.isIdle,
    failure: turn.error
      ? { error: turn.error, isPassable: turn.variables.skip || !turn.variables.answer }
      : undefined,
    retry: () => turn.mutate(again.current),
    /** What the transcript shows can differ from what the service is sent. */
    answer: (text: string, sent = text) => {
      if (!question) return;
      write({ who: "bot", text: question.text }, { who: "me", text });
      turn.mutate({ answer: sent, skip: false });
    },
    skip: () => {
      if (turn.isPending || speech.isClosing) return;
      if (question) write({ who: "bot", text: question.text });
      turn.mutate({ answer: "", skip: true });
    },
  };
}

export type Interview = ReturnType<typeof useInterview>;

/**
 * Whoever isn't to be interviewed any more, such as after they set up their bot on another device, has another way before
 * them, which a new session tells.
 */
export function startOver(error: unknown, queries: QueryClient): void {
  if (error instanceof ConnectError && error.code === Code.FailedPrecondition) void queries.resetQueries();
}
