import { createContext, type ReactNode, use, useId } from "react";
import { LocalToolsState } from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { Button, type ButtonProps } from "~/pages/ui/button.tsx";
import { DialogFooter, DialogTitle } from "~/pages/ui/dialog.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { StepDots } from "~/pages/ui/progress.tsx";
import { macUnsupportedText } from "../mac-texts.ts";
import { StateLine } from "../state-line.tsx";
import { MacSetupStepBody } from "./mac-setup-step-body.tsx";
import { macSetupSteps } from "./setup-order.ts";
import type { MacSetupFlow } from "./use-mac-setup-flow.ts";

interface MacSetupStepsProps {
  readonly flow: MacSetupFlow;
  /** In a dialog, or on a page of its own. */
  readonly layout: "dialog" | "stage";
  readonly done: () => void;
}

/** The current step of this Mac's set-up, and the way on. */
export function MacSetupSteps({ flow, layout, done }: MacSetupStepsProps) {
  const { current, steps, mark, watchError } = flow;
  const title = macSetupSteps.find(({ step }) => step === current)?.title;
  const isDialog = layout === "dialog";
  const about = useId();
  const buttons = (
    <AboutContext value={about}>
      {flow.back && (
        <Button variant="ghost" className="sm:me-auto" onClick={flow.back}>
          Back
        </Button>
      )}
      <StepButtons flow={flow} isDialog={isDialog} done={done} />
    </AboutContext>
  );
  return (
    <>
      <StepDots steps={steps.map(mark)} className="min-h-6" />
      <div id={about} key={current ?? ""} className="grid animate-enter gap-4 text-sm">
        {isDialog ? (
          <DialogTitle className={title === undefined ? "sr-only" : "text-section"}>
            {title ?? "Set up this Mac"}
          </DialogTitle>
        ) : (
          title !== undefined && <h2 className="text-section">{title}</h2>
        )}
        {current ? <MacSetupStepBody flow={flow} step={current} /> : <Checks flow={flow} />}
        {current && watchError && <ErrorNotice variant="banner">{watchError}</ErrorNotice>}
      </div>
      {current &&
        (isDialog ? (
          <DialogFooter>{buttons}</DialogFooter>
        ) : (
          <div className="flex flex-wrap justify-end gap-2">{buttons}</div>
        ))}
    </>
  );
}

/** Before it is known where to start. */
function Checks({ flow: { mac, watchError, checkErrors } }: { readonly flow: MacSetupFlow }): ReactNode {
  const unsupported = macUnsupportedText(mac?.state);
  if (unsupported) return <p>{unsupported}</p>;
  const errors = watchError ? [watchError] : checkErrors;
  if (!errors.length) return <StateLine state="working" text="Checking this Mac…" />;
  return errors.map((text) => (
    <ErrorNotice key={text} variant="banner">
      {text}
    </ErrorNotice>
  ));
}

interface StepButtonsProps {
  readonly flow: MacSetupFlow;
  readonly isDialog: boolean;
  readonly done: () => void;
}

function StepButtons({ flow, isDialog, done }: StepButtonsProps): ReactNode {
  const { current, next, install, enroll, register, begun } = flow;
  switch (current) {
    case undefined:
      return null;
    case "drive":
      return <SettingsButton action={flow.openSettings} isDone={flow.driveOn} />;
    case "tools": {
      if (flow.toolsReady || flow.installing) break;
      const hasFailed = flow.setup?.tools?.state === LocalToolsState.FAILED || install.isError;
      return (
        <>
          {hasFailed && (
            <Button variant="secondary" pending={register.isPending} onClick={next}>
              Later
            </Button>
          )}
          <NextButton onClick={() => install.mutate()}>{hasFailed ? "Try again" : "Install"}</NextButton>
        </>
      );
    }
    case "agents":
      break;
    case "background":
      return (
        <>
          {!flow.allowed && (
            <Button variant="secondary" onClick={() => flow.go("finish")}>
              Later
            </Button>
          )}
          <SettingsButton action={flow.openBackgroundSettings} isDone={flow.allowed} />
        </>
      );
    case "finish":
      if (flow.finished) return <NextButton onClick={done}>Done</NextButton>;
      if (begun && !isDialog) return <Button onClick={done}>Continue</Button>;
      return (
        <NextButton
          pending={begun}
          disabled={!flow.driveOn || !flow.workspaceId}
          onClick={({ detail }) => {
            // The second half of a double click on "Continue" lands here, before anybody has read this step.
            if (detail < 2) enroll.mutate();
          }}
        >
          {enroll.isError ? "Try again" : "Enroll this Mac"}
        </NextButton>
      );
    default:
      return current satisfies never;
  }
  return (
    <NextButton
      pending={register.isPending}
      disabled={current === "agents" && !flow.agentsAnswered}
      onClick={next}
    >
      Continue
    </NextButton>
  );
}

interface SettingsButtonProps {
  readonly action: MacSetupFlow["openSettings"];
  readonly isDone: boolean;
}

function SettingsButton({ action, isDone }: SettingsButtonProps) {
  return (
    <NextButton pending={action.isPending} disabled={isDone} onClick={() => action.mutate()}>
      Open System Settings…
    </NextButton>
  );
}

/** The id of what the step says. */
const AboutContext = createContext<string | undefined>(undefined);

/** The way on has the keys: what led to it has left with its step. Whoever hears its name also hears what it is for. */
function NextButton(props: ButtonProps) {
  // oxlint-disable-next-line jsx-a11y/no-autofocus
  return <Button autoFocus focusableWhenDisabled aria-describedby={use(AboutContext)} {...props} />;
}
