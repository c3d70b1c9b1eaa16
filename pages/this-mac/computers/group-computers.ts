import { type Computer, ComputerKind } from "~/packages/api/gen/zumo/compute/v1/computer_pb.ts";

interface ComputerGroups {
  /** The entry of the Mac that the app runs on. */
  readonly thisMac: Computer | undefined;
  readonly macs: readonly Computer[];
  readonly cloud: readonly Computer[];
  /** Those of others that the person may use. */
  readonly shared: readonly Computer[];
}

export function groupComputers(
  computers: readonly Computer[],
  userId: string,
  thisMacId: string,
): ComputerGroups {
  const thisMac = thisMacId ? computers.find(({ id }) => id === thisMacId) : undefined;
  const mine = computers.filter((one) => one.ownerUserId === userId && one !== thisMac);
  return {
    thisMac,
    macs: mine.filter(({ kind }) => kind === ComputerKind.LOCAL),
    cloud: mine.filter(({ kind }) => kind !== ComputerKind.LOCAL),
    shared: computers.filter((one) => one.ownerUserId !== userId && one.canExecute && one !== thisMac),
  };
}
