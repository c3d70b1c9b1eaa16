/*
 * Reads this computer from its stream and tells whether it can be enrolled.
 */
import {
  type LocalComputer,
  LocalComputerState,
} from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { useThisMacStream } from "~/pages/base/this-mac-stream.ts";
import { useHasThisMac } from "~/pages/this-mac/has-this-mac.ts";

interface EnrollableMac {
  readonly mac: LocalComputer | undefined;
  /** It can become one of the person's computers. */
  readonly enrollable: boolean;
}

export function useEnrollableMac(): EnrollableMac {
  const { mac } = useThisMacStream(useHasThisMac());
  // Without a computer the comparison already fails, so the answer is false and never undefined.
  return { mac, enrollable: mac?.state === LocalComputerState.NOT_CONNECTED && !mac.disconnected };
}
