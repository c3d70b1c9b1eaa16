/*
 * Runs a write once per repository, retry scope and request id, and keeps its answer as JSON in
 * the cloud's state. A repeat gets that answer read back through the same schema, so `write` isn't
 * called.
 */
import {
  create,
  type DescMessage,
  fromJson,
  type MessageInitShape,
  type MessageShape,
  toJson,
} from "@bufbuild/protobuf";
import { Code } from "@connectrpc/connect";
import type { RetryRequest } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import type { Cloud } from "../cloud.ts";
import { refusal } from "../refusal.ts";

const keptAnswers = 1_000;

/** Answers a repeated write as the first time, without doing it again: also when the service was restarted in between. */
export function once<Schema extends DescMessage>(
  cloud: Cloud,
  schema: Schema,
  repositoryId: string,
  request: RetryRequest | undefined,
  write: () => MessageInitShape<Schema>,
): MessageShape<Schema> {
  if (!request?.retryScope || !request.requestId)
    throw refusal(Code.InvalidArgument, "This change can’t be told from a repeat. Try again.");
  const { answers } = cloud.state;
  const key = `${repositoryId} ${request.retryScope} ${request.requestId}`;
  const known = answers[key];
  if (known !== undefined) return fromJson(schema, known);
  // When `write` throws, nothing is kept, and a repeat runs it again.
  const answer = create(schema, write());
  answers[key] = toJson(schema, answer);
  // Keys come in the order they were added, so the first are the oldest; up to 1,000 answers the
  // slice is empty.
  for (const oldest of Object.keys(answers).slice(0, -keptAnswers)) delete answers[oldest];
  cloud.changed();
  return answer;
}
