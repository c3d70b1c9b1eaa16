import { type FormEvent, useId, useState } from "react";
import { longestName } from "~/packages/agreed/limits.ts";
import { errorMessage } from "~/pages/api/errors.ts";
import { Button } from "~/pages/ui/button.tsx";
import { Dialog, DialogFooter } from "~/pages/ui/dialog.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { Input } from "~/pages/ui/input.tsx";
import { apiKeyDescription, grantLabel } from "./api-grants.ts";
import { NewApiKeyReveal } from "./new-api-key-reveal.tsx";
import { useKeyCreation } from "./use-key-creation.ts";

interface CreateKeyDialogProps {
  readonly organizationId: string;
  readonly open: boolean;
  readonly onClose: () => void;
}

/** Makes a key and shows it, once. */
export function CreateKeyDialog({ organizationId, open, onClose }: CreateKeyDialogProps) {
  const nameId = useId();
  const [name, setName] = useState("");
  const { creation, unseen, revocation } = useKeyCreation(organizationId);
  const created = creation.data;
  const keyName = created?.grant?.name ?? "";
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (!creation.isPending && name.trim()) creation.mutate(name.trim());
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
          {unseen ? (
            <ErrorNotice
              variant="banner"
              retry={() => revocation.mutate(unseen)}
              retrying={revocation.isPending}
              retryLabel="Revoke it"
            >
              {revocation.error
                ? errorMessage(revocation.error)
                : `${grantLabel(unseen)} was created, but the key never arrived here. Revoke it, and create another.`}
            </ErrorNotice>
          ) : (
            creation.error && <ErrorNotice variant="banner" error={creation.error} />
          )}
          <DialogFooter>
            <Button
              type="submit"
              disabled={!name.trim() || unseen !== undefined}
              pending={creation.isPending}
            >
              Create key
            </Button>
          </DialogFooter>
        </form>
      )}
    </Dialog>
  );
}
