import { memo } from "react";
import { RoundButton } from "~/pages/ui/icon-button.tsx";
import { SendIcon, StopIcon } from "~/pages/ui/icons.tsx";

interface MainButtonProps {
  readonly label: string;
  readonly busy: boolean;
  readonly disabled: boolean;
  readonly stopping: boolean;
  /** Given while there is nothing to send, but something to stop. */
  readonly onStop: (() => void) | undefined;
}

/** Sends or stops. One button, so that it keeps the focus as it changes; typing doesn't draw it again. */
export const MainButton = memo(function MainButton({
  label,
  busy,
  disabled,
  stopping,
  onStop,
}: MainButtonProps) {
  const shared = { side: "top", className: "[grid-area:send] data-pending:opacity-50" } as const;
  return onStop ? (
    <RoundButton {...shared} label={stopping ? "Stopping" : "Stop"} pending={stopping} onClick={onStop}>
      <StopIcon className="size-3 fill-current" />
    </RoundButton>
  ) : (
    <RoundButton
      {...shared}
      type="submit"
      label={label}
      shortcut="composer.send"
      pending={busy}
      disabled={disabled}
    >
      <SendIcon />
    </RoundButton>
  );
});
