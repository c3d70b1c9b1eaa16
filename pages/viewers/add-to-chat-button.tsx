/*
 * Attaches one file of a repository to the chat on a click. Success sets a flash flag that swaps
 * label and icon as confirmation; failure leaves the button as it was and raises a toast.
 */
import { attachToChat } from "~/pages/base/attach-to-chat.ts";
import { useFlash } from "~/pages/ui/hooks.ts";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { AttachIcon, CheckIcon } from "~/pages/ui/icons.tsx";
import { toast } from "~/pages/ui/toast.tsx";

interface AddToChatButtonProps {
  readonly repositoryId: string;
  readonly path: string;
  readonly disabled: boolean;
}

export function AddToChatButton({ repositoryId, path, disabled }: AddToChatButtonProps) {
  const [isAdded, flash] = useFlash();
  return (
    <IconButton
      label={isAdded ? "Added to chat" : "Add to chat"}
      disabled={disabled}
      onClick={() => {
        // Takes a list of paths, hence the array around the single one.
        if (attachToChat(repositoryId, [path])) flash();
        else toast.error("Couldn’t add this file to the chat");
      }}
    >
      {isAdded ? <CheckIcon /> : <AttachIcon />}
    </IconButton>
  );
}
