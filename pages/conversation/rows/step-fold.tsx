import type { ReactNode } from "react";
import { useShared } from "~/pages/base/shared-value.ts";
import { ThoughtsContext } from "~/pages/threads/log/contexts.ts";
import { Fold } from "~/pages/ui/fold.tsx";

interface StepFoldProps {
  readonly block: string;
  readonly children: ReactNode;
}

/** Steps are out of the way once their block can tell how long they took, until the person asks for them. */
export function StepFold({ block, children }: StepFoldProps) {
  const isShown = useShared(ThoughtsContext, ({ thoughts, open }) => !thoughts.has(block) || open.has(block));
  return (
    <Fold shown={isShown} className="work-steps">
      {children}
    </Fold>
  );
}
