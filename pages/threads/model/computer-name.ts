import { ComputerKind } from "~/packages/api/gen/zumo/compute/v1/computer_pb.ts";
import type { TurnComputer } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";

const remote: number = ComputerKind.REMOTE;

/** What people call a computer that may have no name. */
export function computerDisplayName({ name, kind }: Pick<TurnComputer, "name" | "kind">): string {
  return name || (kind === remote ? "Cloud computer" : "Your computer");
}
