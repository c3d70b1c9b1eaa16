/*
 * Shows a task that is held up for want of a computer as an ask card. The computer's name, read
 * from the task's turn, goes to computerBusyBlocker, whose answer fills the question, the text
 * below it and, where it offers a way on, a button.
 */
import type { Session } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { turnComputerName } from "~/pages/threads/model/turn-computer-name.ts";
import { AskCard, AskContextBlock, AskFact, AskFootBar } from "../asks/sheet/ask-card.tsx";
import { computerBusyBlocker } from "../blockers/computer-busy-blocker.ts";
import { RunBlockerAction } from "../blockers/run-blocker-action.tsx";

interface TaskWaitingForComputerCardProps {
  readonly title: string;
  /**
   * Only the turn is read, to name the computer.
   */
  readonly task: Pick<Session, "turn">;
}

/** A task that can't go on before it has a computer. */
export function TaskWaitingForComputerCard({ title, task }: TaskWaitingForComputerCardProps) {
  const { what, next, way } = computerBusyBlocker(turnComputerName(task));
  return (
    <AskCard from={title} question={what}>
      <AskContextBlock>{next}</AskContextBlock>
      <AskFootBar>
        <AskFact>Needs a computer</AskFact>
        {way && <RunBlockerAction way={way} size="sm" />}
      </AskFootBar>
    </AskCard>
  );
}
