import type { LocalComputer } from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { Dialog, type DialogProps } from "~/pages/ui/dialog.tsx";
import { MacSetupSteps } from "./mac-setup-steps.tsx";
import { useMacSetupFlow } from "./use-mac-setup-flow.ts";

interface MacSetupDialogProps extends Pick<DialogProps, "open" | "onOpenChange" | "finalFocus"> {
  readonly mac: LocalComputer | undefined;
}

/** The set-up of this Mac in a window of its own. Each opening begins with the checks. */
export function MacSetupDialog({ mac, ...dialog }: MacSetupDialogProps) {
  const { open, onOpenChange } = dialog;
  return (
    <Dialog {...dialog}>
      <Setup open={open} mac={mac} onDone={() => onOpenChange(false)} />
    </Dialog>
  );
}

interface SetupProps {
  readonly open: boolean;
  readonly mac: LocalComputer | undefined;
  readonly onDone: () => void;
}

/** Lives as long as the window is on screen, and the flow with it. */
function Setup({ open, mac, onDone }: SetupProps) {
  const flow = useMacSetupFlow({ open, mac });
  return <MacSetupSteps flow={flow} layout="dialog" done={onDone} />;
}
