import { memo, useRef } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { AttachIcon } from "~/pages/ui/icons.tsx";

interface AttachButtonProps {
  readonly disabled: boolean;
  readonly onPick: (files: readonly File[]) => void;
}

/** Lets the person pick files. Typing doesn't draw it again. */
export const AttachButton = memo(function AttachButton({ disabled, onPick }: AttachButtonProps) {
  const picker = useRef<HTMLInputElement>(null);
  return (
    <div className="flex [grid-area:attach]">
      <IconButton
        label="Attach files"
        side="top"
        round
        disabled={disabled}
        onClick={() => picker.current?.click()}
      >
        <AttachIcon />
      </IconButton>
      <input
        ref={picker}
        type="file"
        multiple
        hidden
        onChange={({ currentTarget }) => {
          const files = [...(currentTarget.files ?? [])];
          // The same file may be picked again.
          currentTarget.value = "";
          onPick(files);
        }}
      />
    </div>
  );
});

/** Says over the whole composer that files may be dropped. */
export function DropHint() {
  return (
    <div
      className={cn(
        "pointer-events-none absolute inset-0 z-3 flex animate-fade items-center justify-center gap-2 rounded-3xl",
        "bg-raised/90 text-sm font-medium text-fg-secondary shadow-ui-edge",
        "in-data-over:text-accent-fg in-data-over:shadow-ui-selected",
      )}
    >
      <AttachIcon aria-hidden className="size-4" />
      Drop attachments here
    </div>
  );
}
