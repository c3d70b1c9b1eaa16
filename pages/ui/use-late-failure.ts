import { errorMessage } from "~/pages/api/errors.ts";
import { useIsHere } from "~/pages/base/use-is-here.ts";
import { toast } from "./toast.tsx";

/** Tells what didn’t happen to whoever has left its place on the screen meanwhile, wherever they are. */
export function useLateFailure(): (what: string, error: unknown) => void {
  const isHere = useIsHere();
  return (what, error) => {
    if (!isHere.current) toast.error(what, { detail: errorMessage(error) });
  };
}
