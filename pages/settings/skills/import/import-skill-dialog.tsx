import type { Workspace } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { shownName } from "~/pages/base/shown-name.ts";
import { Button, Spinner } from "~/pages/ui/button.tsx";
import { Dialog, DialogFooter } from "~/pages/ui/dialog.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { SkillDropArea } from "./skill-drop-area.tsx";
import { type ImportSkillState, useSkillImport } from "./use-skill-import.ts";

interface ImportSkillDialogProps {
  readonly workspace: Workspace;
  readonly open: boolean;
  readonly onOpenChange: (open: boolean) => void;
  /** The skill is among the person's own now. */
  readonly onLanded: (name: string) => void;
}

/** Takes a skill that was made elsewhere. */
export function ImportSkillDialog({ workspace, open, onOpenChange, onLanded }: ImportSkillDialogProps) {
  const finish = (name: string) => {
    onOpenChange(false);
    onLanded(name);
  };
  const { state, reset, start, land } = useSkillImport(workspace.id, finish);
  const close = () => {
    if (state.step !== "busy") onOpenChange(false);
  };
  return (
    <Dialog
      open={open}
      onOpenChange={close}
      // What it tells stays while it fades.
      onOpenChangeComplete={(isOpen) => !isOpen && reset()}
      {...words(state)}
    >
      {state.step === "drop" && state.error !== undefined && (
        <ErrorNotice variant="banner">{state.error}</ErrorNotice>
      )}
      {state.step === "failed" && (
        <ErrorNotice variant="banner">
          {`/${state.name} didn’t all land. What did is in your Skills folder.`}
        </ErrorNotice>
      )}
      {(state.step === "drop" || state.step === "failed") && (
        <SkillDropArea onRead={start} onRefuse={reset} />
      )}
      {state.step === "busy" && (
        <div className="grid h-44 place-items-center rounded-xl border border-dashed border-line-strong">
          <Spinner size="lg" label={state.name ? `Adding /${state.name}` : "Reading the skill"} />
        </div>
      )}
      {state.step === "clash" && (
        <DialogFooter>
          <Button variant="secondary" onClick={close}>
            Cancel
          </Button>
          <Button
            variant="secondary"
            onClick={() => void land(state.incoming, state.incoming.name, !state.builtIn)}
          >
            {state.builtIn ? "Use mine" : "Replace"}
          </Button>
          <Button onClick={() => void land(state.incoming, state.other)}>Keep both</Button>
        </DialogFooter>
      )}
      {state.step === "done" && (
        <DialogFooter>
          <Button onClick={() => finish(state.name)}>View details</Button>
        </DialogFooter>
      )}
    </Dialog>
  );
}

function words(state: ImportSkillState): { readonly title: string; readonly description: string } {
  switch (state.step) {
    case "drop":
    case "failed":
    case "busy":
      return {
        title: "Import a skill",
        description:
          state.step === "busy" && state.name
            ? `Adding /${state.name} to your Skills folder…`
            : "Drop a SKILL.md, a skill’s folder or its zip. It goes in your Skills folder.",
      };
    case "clash": {
      const { incoming, builtIn, other } = state;
      return builtIn
        ? {
            title: `Zumo has a /${incoming.name}`,
            description: `Use yours and your chats pick it over Zumo’s. Or keep Zumo’s in use and add yours as /${other}.`,
          }
        : {
            title: `You already have /${incoming.name}`,
            description: `Keep both adds this one as /${other}. Replace moves yours to Recently deleted for 7 days.`,
          };
    }
    case "done":
      return {
        title: `Added /${state.name}`,
        description: `Left out, as a skill can’t bring code: ${state.leftOut.map(shownName).join(", ")}.`,
      };
    default:
      return state satisfies never;
  }
}
