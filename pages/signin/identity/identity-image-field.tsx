/*
 * Shows a picture and changes it through two mutations, one that uploads a chosen file and one
 * that runs the caller's `onRemove`. The file input is hidden: the visible button clicks it, its
 * change event hands the file to `upload`, and `prepareIdentityImage` turns it into a small PNG
 * before it is sent. Both mutations end in the same refresh, and share one busy flag, one error
 * notice and one status text, so starting either of them resets the other first.
 */
import { useMutation, useQueryClient, type QueryKey } from "@tanstack/react-query";
import { useRef } from "react";
import type { ImageTarget } from "~/packages/api/gen/zumo/user/v1/user_pb.ts";
import { userClient } from "~/pages/api/clients/user.ts";
import { Avatar } from "~/pages/ui/avatar.tsx";
import { Button } from "~/pages/ui/button.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { useLateFailure } from "~/pages/ui/use-late-failure.ts";
import { prepareIdentityImage } from "./prepare-image.ts";

interface Props {
  readonly name: string;
  readonly imageId?: string;
  readonly target: ImageTarget;
  readonly organizationId: string;
  /**
   * Follows from `imageId` when left out: without a picture there is no button to remove it.
   */
  readonly removable?: boolean;
  /** What shows the picture, and is refreshed after a change. */
  readonly invalidates: readonly QueryKey[];
  readonly onRemove: () => Promise<unknown>;
}

/** A person's or an organization's picture, with the ways to change it. */
export function IdentityImageField({
  name,
  imageId = "",
  target,
  organizationId,
  removable = !!imageId,
  invalidates,
  onRemove,
}: Props) {
  const picker = useRef<HTMLInputElement>(null);
  const queries = useQueryClient();
  // Handed back to `onSuccess` as a promise, so a mutation stays pending, and the buttons
  // disabled, until the queries on screen have been fetched again.
  const refresh = () => Promise.all(invalidates.map((queryKey) => queries.invalidateQueries({ queryKey })));
  const tellLate = useLateFailure();
  const onError = (failure: Error) => tellLate("The picture didn’t change", failure);
  const upload = useMutation({
    mutationFn: async (file: File) =>
      userClient.uploadImage({ target, organizationId, data: await prepareIdentityImage(file) }),
    onSuccess: refresh,
    onError,
  });
  const removal = useMutation({ mutationFn: onRemove, onSuccess: refresh, onError });
  const isBusy = upload.isPending || removal.isPending;
  const error = upload.error ?? removal.error;
  return (
    <div className="flex flex-wrap items-center justify-end gap-3">
      <Avatar name={name} imageId={imageId} />
      <input
        ref={picker}
        type="file"
        accept="image/png,image/jpeg,image/webp"
        aria-label="Choose image"
        className="hidden"
        disabled={isBusy}
        onChange={({ target: { files }, currentTarget }) => {
          // Taken out first, as clearing the value below also empties the input's list of files.
          const file = files?.[0];
          // The same file can then be chosen again.
          currentTarget.value = "";
          removal.reset();
          if (file) upload.mutate(file);
        }}
      />
      <Button
        variant="secondary"
        disabled={isBusy}
        pending={upload.isPending}
        onClick={() => picker.current?.click()}
      >
        Upload image
      </Button>
      {removable && (
        <Button
          variant="secondary"
          disabled={isBusy}
          onClick={() => {
            // `error` prefers the upload's, so an old failure there would hide how the removal
            // went.
            upload.reset();
            removal.mutate();
          }}
        >
          Remove
        </Button>
      )}
      <span role="status" className="sr-only">
        {(upload.isSuccess || removal.isSuccess) && "Saved"}
      </span>
      {error && <ErrorNotice error={error} className="basis-full" />}
    </div>
  );
}
