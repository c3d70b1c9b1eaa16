import { cn } from "~/pages/ui/class-names.ts";
import { useCopy } from "~/pages/ui/hooks.ts";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { CheckIcon, CopyIcon } from "~/pages/ui/icons.tsx";
import { shownWhenPointed } from "./shown-when-pointed.ts";

export function CopyMessageButton({ text }: { readonly text: string }) {
  const [isCopied, copy] = useCopy();
  return (
    <IconButton
      label={isCopied ? "Copied" : "Copy message"}
      variant="quiet"
      size="2xs"
      round
      className={cn("text-fg-tertiary", !isCopied && shownWhenPointed)}
      onClick={() => copy(text)}
    >
      {isCopied ? <CheckIcon /> : <CopyIcon />}
    </IconButton>
  );
}
