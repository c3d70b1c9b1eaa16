import { useMutation, useQueryClient } from "@tanstack/react-query";
import { type FormEvent, useId, useState } from "react";
import { longestName } from "~/packages/agreed/limits.ts";
import { authClient } from "~/pages/api/clients/auth.ts";
import { Button } from "~/pages/ui/button.tsx";
import { Dialog, DialogFooter } from "~/pages/ui/dialog.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { Input } from "~/pages/ui/input.tsx";
import { apiGrantsQuery, apiKeyDescription } from "./api-grants.ts";
import { NewApiKeyReveal } from "./new-api-key-reveal.tsx";

interface CreateKeyDialogProps {
  readonly organizationId: string;
  readonly open: boolean;
  readonly onClose: () => void;
}

/** Makes a key and shows it, once. */
export function CreateKeyDialog({ organizationId, open, onClose }: CreateKeyDialogProps) {
  const queries = useQueryClient();
  const { queryKey } = apiGrantsQuery(organizationId);
  const nameId = useId();
  const [name, setName] = useState("");
  const creation = useMutation({
    // The answer holds the key, which is to be gone with the dialog.
    gcTime: 0,
    mutationFn: () => authClient.createApiKey({ name: name.trim(), organizationId }),
    onSuccess({ grant }) {
      setName("");
      if (grant)
        queries.setQueryData(queryKey, (list) => list && { ...list, grants: [grant, ...list.grants] });
    },
    // A key whose answer got lost is in the list, where it can be revoked.
    onSettled: () => void queries.invalidateQueries({ queryKey }),
  });
  const created = creation.data;
  const keyName = created?.grant?.name ?? "";
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (!creation.isPending && name.trim()) creation.mutate();
  };
  return (
    <Dialog
      open={open}
      onOpenChange={(isOpen) => !isOpen && !creation.isPending && onClose()}
      onOpenChangeComplete={(isOpen) => {
        if (isOpen) return;
        creation.reset();
        setName("");
      }}
      // The key is shown only once, and a slip of the hand would lose it, or the name that was typed for it.
      closesBeside={!created && name === ""}
      title={created ? keyName : "Create API key"}
      description={
        created ? "This key won’t be shown again. Copy it now and keep it somewhere safe." : apiKeyDescription
      }
    >
      {created ? (
        <NewApiKeyReveal name={keyName} value={created.key} onDone={onClose} />
      ) : (
        <form className="grid gap-4" onSubmit={submit}>
          <div className="grid gap-2">
            <label htmlFor={nameId} className="text-row-title">
              Key name
            </label>
            <Input
              id={nameId}
              autoComplete="off"
              maxLength={longestName}
              placeholder="Render server"
              required
              readOnly={creation.isPending}
              value={name}
              onChange={({ target }) => {
                creation.reset();
                setName(target.value);
              }}
            />
          </div>
          {creation.error && <ErrorNotice variant="banner" error={creation.error} />}
          <DialogFooter>
            <Button type="submit" disabled={!name.trim()} pending={creation.isPending}>
              Create key
            </Button>
          </DialogFooter>
        </form>
      )}
    </Dialog>
  );
}
