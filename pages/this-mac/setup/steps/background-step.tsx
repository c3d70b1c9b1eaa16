import { LocalComputerBackground } from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { StateLine } from "../../state-line.tsx";
import type { MacSetupFlow } from "../use-mac-setup-flow.ts";
import { ActionError, Strong } from "./step-parts.tsx";

interface Props {
  readonly flow: Pick<MacSetupFlow, "mac" | "allowed" | "openBackgroundSettings">;
}

/** Has the person allow Zumo to work after they quit it. */
export function BackgroundStep({ flow: { mac, allowed, openBackgroundSettings } }: Props) {
  const isLater = mac?.background === LocalComputerBackground.NEXT_LOGIN;
  return (
    <>
      <p>
        In System Settings, turn on <Strong>Zumo</Strong> under Allow in the Background, so Zumo keeps working
        on this Mac after you quit it.
      </p>
      {allowed ? (
        <StateLine
          state="done"
          text={
            isLater
              ? "Zumo keeps working after you quit it, from your next login."
              : "Zumo keeps working after you quit it."
          }
        />
      ) : (
        openBackgroundSettings.isSuccess && (
          <StateLine state="working" text="Waiting for you to turn on Zumo in System Settings…" />
        )
      )}
      <ActionError action={openBackgroundSettings} />
    </>
  );
}
