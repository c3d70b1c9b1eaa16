import type { ReactNode } from "react";
import { Card } from "~/pages/ui/card.tsx";
import { TaskLink } from "./task-link.tsx";

interface TaskSectionProps {
  readonly id?: string | undefined;
  readonly turnId?: string | undefined;
  readonly taskId: string;
  readonly title: string;
  /** How the task stands, for who can't see it. */
  readonly corner: string;
  /** Without frame and head. */
  readonly bare?: boolean;
  readonly children: ReactNode;
}

/** What a chat shows of one task. */
export function TaskSection({ id, turnId, taskId, title, corner, bare = false, children }: TaskSectionProps) {
  const content = (
    <>
      <span role="status" className="sr-only">
        {corner}
      </span>
      {children}
    </>
  );
  return (
    <section id={id} data-turn={turnId} tabIndex={-1} aria-label={title} className="outline-none">
      {bare ? (
        content
      ) : (
        <Card surface="flat" variant="run">
          <TaskLink taskId={taskId} title={title} />
          {content}
        </Card>
      )}
    </section>
  );
}
