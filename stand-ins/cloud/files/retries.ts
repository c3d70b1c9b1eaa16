import { Code } from "@connectrpc/connect";
import type { RetryRequest } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import { refusal } from "../refusal.ts";

const keptAnswers = 1_000;

/** Answers a repeated write as the first time, without doing it again. */
export function createRetries(): <Answer>(
  repositoryId: string,
  request: RetryRequest | undefined,
  write: () => Answer,
) => Answer {
  const answers = new Map<string, unknown>();
  return (repositoryId, request, write) => {
    if (!request?.retryScope || !request.requestId)
      throw refusal(Code.InvalidArgument, "This change can’t be told from a repeat. Try again.");
    const key = `${repositoryId} ${request.retryScope} ${request.requestId}`;
    if (answers.has(key)) return answers.get(key) as ReturnType<typeof write>;
    const answer = write();
    answers.set(key, answer);
    for (const oldest of answers.keys()) if (answers.size > keptAnswers) answers.delete(oldest);
    return answer;
  };
}
