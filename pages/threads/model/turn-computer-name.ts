import type { Session } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { computerDisplayName } from "./computer-name.ts";

/** The computer that a session's turn runs on; empty when it names none. */
export function turnComputerName({ turn }: Pick<Session, "turn">): string {
  return turn?.computer ? computerDisplayName(turn.computer) : "";
}
