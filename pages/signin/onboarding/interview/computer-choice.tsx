/*
 * Asks where the bot is to work and reports the choice through `onAnswer`. The cloud is an answer
 * at once, whereas this Mac first replaces the two cards with its set-up steps and is reported
 * only when those are done.
 */
import { useState } from "react";
import type { LocalComputer } from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { MacSetupSteps } from "~/pages/this-mac/setup/mac-setup-steps.tsx";
import { useMacSetupFlow } from "~/pages/this-mac/setup/use-mac-setup-flow.ts";
import { Button } from "~/pages/ui/button.tsx";
import { Card } from "~/pages/ui/card.tsx";
import { ChoiceCard } from "./choice-card.tsx";
import type { OnAnswer } from "./on-answer.ts";

interface ComputerChoiceProps {
  readonly mac: LocalComputer | undefined;
  readonly onAnswer: OnAnswer;
}

/** Where the bot works: on this Mac, which is then set up at once, or in the cloud. */
export function ComputerChoice({ mac, onAnswer }: ComputerChoiceProps) {
  // Nothing sets this back to false, so the cards don't return once the set-up is open.
  const [isSettingUp, setSettingUp] = useState(false);
  // Shared by the card and the button under the set-up, so that both give the same answer.
  const chooseCloud = () => onAnswer("Cloud computers", "cloud");
  if (isSettingUp)
    return (
      <MacSetup mac={mac} onDone={() => onAnswer("Set up this Mac", "this_mac")} onCloud={chooseCloud} />
    );
  return (
    <div className="grid gap-2 sm:grid-cols-2">
      <ChoiceCard
        title="Set up this Mac"
        detail="Work with the files and apps on this Mac"
        onChoose={() => setSettingUp(true)}
      />
      <ChoiceCard
        title="Cloud computers"
        detail="Nothing to install. You can add this Mac later"
        onChoose={chooseCloud}
      />
    </div>
  );
}

interface MacSetupProps {
  readonly mac: LocalComputer | undefined;
  readonly onDone: () => void;
  readonly onCloud: () => void;
}

/**
 * A component of its own, so that the set-up flow starts only when the person has chosen this Mac,
 * and not while the cards are showing.
 */
function MacSetup({ mac, onDone, onCloud }: MacSetupProps) {
  const flow = useMacSetupFlow({ open: true, mac });
  // The way to the cloud is offered until the flow has begun, and is gone from then on.
  return (
    <div className="flex flex-col items-start gap-2">
      <Card surface="flat" className="flex w-full flex-col gap-4">
        <MacSetupSteps flow={flow} layout="stage" done={onDone} />
      </Card>
      {!flow.begun && (
        <Button size="sm" round variant="ghost" onClick={onCloud}>
          Use cloud computers
        </Button>
      )}
    </div>
  );
}
