import { toJson } from "@bufbuild/protobuf";
import { ValueSchema } from "@bufbuild/protobuf/wkt";
import type { ClosedUi } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { AgentFrame } from "~/pages/agent-pages/agent-frame/agent-frame.tsx";
import { Card } from "~/pages/ui/card.tsx";

interface AnsweredPageProps {
  readonly workspaceId: string;
  readonly page: ClosedUi;
}

/** A question that was answered in a page, as the person left it. */
export function AnsweredPage({ workspaceId, page }: AnsweredPageProps) {
  const { id, callId, sessionId, ui, text, uiRevisionId, value } = page;
  return (
    <Card data-row={`q-${callId}`} surface="flat">
      <AgentFrame
        workspaceId={workspaceId}
        sessionId={sessionId}
        ui={ui}
        shown={{
          kind: "question",
          ask: id,
          text,
          revisionId: uiRevisionId,
          value: value && toJson(ValueSchema, value),
        }}
      />
    </Card>
  );
}
