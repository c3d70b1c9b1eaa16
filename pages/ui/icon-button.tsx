import { useShortcutHints } from "~/pages/base/shortcuts/hints.ts";
import { Button, type ButtonProps } from "./button.tsx";
import { cn } from "./class-names.ts";
import { CloseIcon, NextIcon, SendIcon } from "./icons.tsx";
import { type ShortcutId, Tooltip, type TooltipSide } from "./tooltip.tsx";

type IconButtonProps = ButtonProps & {
  /** The button's name, and its tooltip. */
  readonly label: string;
  readonly shortcut?: ShortcutId | undefined;
  readonly side?: TooltipSide | undefined;
};

export function IconButton({
  label,
  shortcut,
  side,
  variant = "ghost",
  size = "sm",
  ...rest
}: IconButtonProps) {
  const hints = useShortcutHints();
  return (
    <Tooltip label={label} shortcut={shortcut} side={side}>
      <Button
        aria-label={label}
        aria-keyshortcuts={shortcut === undefined ? undefined : hints.aria(shortcut)}
        iconOnly
        focusableWhenDisabled
        variant={variant}
        size={size}
        {...rest}
      />
    </Tooltip>
  );
}

type CloseButtonProps = Omit<IconButtonProps, "label"> & {
  readonly label?: string;
  /** Sits on the top right corner of what it closes, and shows while that is pointed at or has the focus. */
  readonly corner?: boolean;
  /** In the corner, it shows all the time. */
  readonly shown?: boolean;
};

export function CloseButton({ label = "Close", corner = false, shown = false, ...rest }: CloseButtonProps) {
  if (!corner) {
    return (
      <IconButton label={label} {...rest}>
        <CloseIcon />
      </IconButton>
    );
  }
  return (
    <span
      className={cn(
        "absolute -end-1.5 -top-1.5 z-10 flex rounded-full ring-2 ring-raised transition-opacity",
        !shown &&
          "pointer-fine:opacity-0 pointer-fine:group-hover:opacity-100 pointer-fine:group-has-focus-visible:opacity-100",
      )}
    >
      <IconButton label={label} variant="inverse" size="2xs" round {...rest}>
        <CloseIcon />
      </IconButton>
    </span>
  );
}

/** A round button on bars that hold words, such as the composer. */
export function RoundButton({ variant = "inverse", ...rest }: IconButtonProps) {
  return <IconButton round variant={variant} {...rest} />;
}

type SendButtonProps = Omit<IconButtonProps, "type" | "children"> & { readonly arrow?: "up" | "right" };

/** Submits the form it stands in. */
export function SendButton({ arrow = "up", ...rest }: SendButtonProps) {
  const Arrow = arrow === "up" ? SendIcon : NextIcon;
  return (
    <RoundButton type="submit" {...rest}>
      <Arrow />
    </RoundButton>
  );
}
