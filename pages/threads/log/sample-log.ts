import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import {
  type Entry,
  EntrySchema,
  type MessageSchema,
  StepKind,
  type ToolCallSchema,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";

type Init<Schema extends Parameters<typeof create>[0]> = Omit<MessageInitShape<Schema>, "$typeName">;
type Body = Init<typeof EntrySchema>["body"];

/** One line of a log: what is written, in which turn, and when in seconds. */
export interface Line {
  readonly body: Body;
  readonly turn?: string;
  readonly at?: number;
}

/** Numbers the lines from 1 and dates them one second apart. */
export function logOf(...lines: readonly Line[]): readonly Entry[] {
  return lines.map(({ body, turn = "t", at }, index) =>
    create(EntrySchema, {
      seq: BigInt(index + 1),
      turnId: turn,
      createdAt: timestampFromMs((at ?? index + 1) * 1000),
      body,
    }),
  );
}

export function person(text: string, more: Partial<Line> = {}): Line {
  return { body: { case: "message", value: { messageId: text, role: "user", text } }, ...more };
}

/** An agent's message, whose id is its text, or the ids of its calls when it says nothing. */
export function agent(
  text: string,
  toolCalls: readonly Init<typeof ToolCallSchema>[] = [],
  more: Partial<Line> & { readonly message?: Partial<Init<typeof MessageSchema>> } = {},
): Line {
  const { message, ...line } = more;
  const messageId = text || toolCalls.map(({ id }) => id).join(" ");
  const value = { messageId, role: "agent", text, toolCalls: [...toolCalls], ...message };
  return { body: { case: "message", value }, ...line };
}

export function call(
  id: string,
  kind: StepKind = StepKind.COMMAND,
  more: Init<typeof ToolCallSchema> = {},
): Init<typeof ToolCallSchema> {
  return { id, step: { kind }, ...more };
}

export function result(
  callId: string,
  text = "",
  more: Partial<Line> & { readonly error?: boolean } = {},
): Line {
  const { error = false, ...line } = more;
  return { body: { case: "toolResult", value: { callId, text, error } }, ...line };
}

export function outcome(how: string, more: Partial<Line> = {}): Line {
  return { body: { case: "turnOutcome", value: { outcome: how } }, ...more };
}
