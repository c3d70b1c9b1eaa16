import { create } from "@bufbuild/protobuf";
import { type Client, createClient } from "@connectrpc/connect";
import {
  AnswerQuestionResponseSchema,
  DecideApprovalResponseSchema,
  SessionService,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { appTransport } from "../app-transport.ts";
import { isAnsweredAlready } from "../errors.ts";
import { doOnce } from "../repeat.ts";

export const sessionClient = repeating(createClient(SessionService, appTransport));

/**
 * What people say to the agent is said once, however often a broken connection has it sent. Somebody who decides otherwise
 * after a loss wants something else, and hears when it is too late.
 */
function repeating(client: Client<typeof SessionService>): Client<typeof SessionService> {
  return {
    ...client,
    async decideApproval(request, options) {
      const decide = () => client.decideApproval(request, options);
      const answer = await doOnce(JSON.stringify(request), decide, isAnsweredAlready);
      return answer ?? create(DecideApprovalResponseSchema);
    },
    async answerQuestion(request, options) {
      const say = () => client.answerQuestion(request, options);
      const answer = await doOnce(JSON.stringify(request), say, isAnsweredAlready);
      return answer ?? create(AnswerQuestionResponseSchema);
    },
  };
}
