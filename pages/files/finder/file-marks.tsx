import { iconSize, WaitingIcon } from "~/pages/ui/icons.tsx";

/** Stands beside the name of a file whose upload isn't finished. */
export function SyncPendingMark({ name }: { readonly name: string }) {
  return (
    <span role="img" title="Sync pending" aria-label={`${name}: sync pending`}>
      <WaitingIcon size={iconSize.sm} className="text-fg-tertiary" />
    </span>
  );
}
