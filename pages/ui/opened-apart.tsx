import { type ReactNode, useState } from "react";
import { errorMessage } from "~/pages/api/errors.ts";
import { DrawnApart } from "./drawn-apart.tsx";
import { toast } from "./toast.tsx";

interface OpenedApartProps {
  readonly isOpen: boolean;
  readonly close: () => void;
  readonly children: ReactNode;
}

/**
 * A dialog or panel. One that can't be drawn is closed, since it would keep people from all else, and they are told. The
 * next time that it is opened, it gets another try.
 */
export function OpenedApart({ isOpen, close, children }: OpenedApartProps) {
  const [last, setLast] = useState({ isOpen, openings: 0 });
  if (isOpen !== last.isOpen) setLast({ isOpen, openings: last.openings + Number(isOpen) });
  const fail = (): void => {
    close();
    toast.error(errorMessage(undefined), { id: "opened" });
  };
  return (
    <DrawnApart item={String(last.openings)} instead={null} onFail={fail}>
      {children}
    </DrawnApart>
  );
}
