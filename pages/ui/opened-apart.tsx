import type { ReactNode } from "react";
import { errorMessage } from "~/pages/api/errors.ts";
import { DrawnApart } from "./drawn-apart.tsx";
import { toast } from "./toast.tsx";

interface OpenedApartProps {
  /** Changes each time that something is opened. */
  readonly item: string;
  readonly close: () => void;
  readonly children: ReactNode;
}

/** A dialog or panel. One that can't be drawn is closed, since it would keep people from all else, and they are told. */
export function OpenedApart({ item, close, children }: OpenedApartProps) {
  const fail = (): void => {
    close();
    toast.error(errorMessage(undefined), { id: "opened" });
  };
  return (
    <DrawnApart item={item} instead={null} onFail={fail}>
      {children}
    </DrawnApart>
  );
}
