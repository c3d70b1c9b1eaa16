import type { ReactNode } from "react";
import { iconSize, TodoIcon } from "~/pages/ui/icons.tsx";

interface MacChecklistItemProps {
  readonly mark?: "todo" | undefined;
  /** Stands under the text of a marked line. */
  readonly inset?: boolean;
  readonly action?: ReactNode;
  readonly children: ReactNode;
}

/** One thing about this Mac, and what can be done about it. */
export function MacChecklistItem({ mark, inset = false, action, children }: MacChecklistItemProps) {
  return (
    <li className="flex flex-wrap items-center gap-x-3 gap-y-2">
      {(mark === "todo" || inset) && (
        <span className="w-4 shrink-0 text-warning-fg">
          {mark === "todo" && <TodoIcon size={iconSize.md} />}
        </span>
      )}
      <div role="status" className="min-w-0 flex-[1_1_192px] wrap-anywhere">
        {children}
      </div>
      {action}
    </li>
  );
}
