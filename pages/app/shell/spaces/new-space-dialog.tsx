/*
 * Holds the form that makes a Space: a name, the people to add, and a request that can be
 * cancelled. Submitting checks for a half-typed person, sends the request, refreshes the list of
 * Spaces and then closes and reports the new id. Two ways of closing differ: Cancel aborts the
 * running try, while a close from outside through the open prop lets it go on and leaves its
 * outcome to be handled in the background. The abort controller in state doubles as the sign that
 * a try is running.
 */
import { useQueryClient } from "@tanstack/react-query";
import { type FormEvent, useId, useRef, useState } from "react";
import { longestName } from "~/packages/agreed/limits.ts";
import { spaceClient } from "~/pages/api/clients/space.ts";
import { errorMessage, WordedError } from "~/pages/api/errors.ts";
import { useLatest } from "~/pages/base/use-latest.ts";
import { refreshSpaces } from "~/pages/threads/data/spaces.ts";
import { Button } from "~/pages/ui/button.tsx";
import { Dialog, DialogFooter } from "~/pages/ui/dialog.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { Input } from "~/pages/ui/input.tsx";
import { toast } from "~/pages/ui/toast.tsx";
import { spaceCreator } from "./create-space.ts";
import { PeoplePicker } from "./people-picker.tsx";
import type { PickedPerson } from "./picked-people.ts";

interface NewSpaceDialogProps {
  readonly workspaceId: string;
  readonly open: boolean;
  readonly onOpenChange: (open: boolean) => void;
  readonly onCreated: (spaceId: string) => void;
}

export function NewSpaceDialog({ workspaceId, open, onOpenChange, onCreated }: NewSpaceDialogProps) {
  const queries = useQueryClient();
  const nameId = useId();
  const nameField = useRef<HTMLInputElement>(null);
  // Gives access to the picker's raw text, which the picker keeps to itself and doesn't report as
  // a picked person.
  const picker = useRef<HTMLInputElement>(null);
  // Kept in state so that one creator lasts as long as the component. It remembers the key of the
  // last failed try, and a new creator on each render would forget it.
  const [createSpace] = useState(() => spaceCreator(spaceClient));
  const [name, setName] = useState("");
  const [people, setPeople] = useState<readonly PickedPerson[]>([]);
  const [running, setRunning] = useState<AbortController>();
  // The error sits in an object so that whatever was thrown, even undefined, still counts as a
  // failure.
  const [failure, setFailure] = useState<{ readonly error: unknown }>();
  /** A link that is pressed closes it, also while the Space is made, and leads elsewhere. */
  const isOpen = useLatest(open);

  // Runs for the Cancel button and for closes that the dialog itself asks for. It resets the
  // running state here because an aborted try returns without touching state.
  const cancel = () => {
    running?.abort();
    setRunning(undefined);
    setFailure(undefined);
    onOpenChange(false);
  };
  const create = async () => {
    // The button is disabled for a blank name, but Enter in a field can still submit, so both
    // conditions are checked again.
    if (running || !name.trim()) return;
    // Whoever was typed and not chosen would be missing in the Space.
    const unpicked = picker.current?.value.trim();
    if (unpicked) {
      const text = `“${unpicked}” isn’t added yet. Choose a person from the list, or clear the field.`;
      setFailure({ error: new WordedError(text) });
      picker.current?.focus();
      return;
    }
    // Belongs to this try alone. After a cancel and a new submit, the old try still sees its own
    // aborted signal and leaves the newer one's state alone.
    const trying = new AbortController();
    const { signal } = trying;
    setRunning(trying);
    setFailure(undefined);
    const refresh = (madeId?: string) => refreshSpaces(queries, workspaceId, madeId);
    const empty = () => {
      setName("");
      setPeople([]);
    };
    try {
      const id = await createSpace({ workspaceId, name, people, signal });
      // The Space is there. Whoever cancels now must not find the form filled, and make a second one.
      signal.addEventListener("abort", empty);
      // The dialog waits for the list before it leads to the new Space. A cancel during this wait
      // runs the listener above and empties the form.
      await refresh(id);
      // Cancelled during the refresh: the form is already empty and the dialog closed, so leading
      // the person to the Space would go against their choice.
      if (signal.aborted) return;
      setRunning(undefined);
      empty();
      // Reads the latest value, since the open prop captured by this call may be old. With the
      // dialog closed from outside, the form is emptied but the person stays where they went.
      if (!isOpen.current) return;
      onOpenChange(false);
      onCreated(id);
    } catch (error) {
      // The answer may have got lost after the Space was created. Then it shows up in the list.
      void refresh();
      // A cancelled try ends quietly: no notice, no toast, and whatever was typed stays in the
      // form.
      if (signal.aborted) return;
      setRunning(undefined);
      setFailure({ error });
      // With the dialog closed its banner can't be seen, so the toast carries the message. The
      // failure is kept as well and shows when the dialog opens again.
      if (!isOpen.current) toast.error("The Space wasn’t created", { detail: errorMessage(error) });
    }
  };
  const submit = (event: FormEvent) => {
    event.preventDefault();
    void create();
  };

  return (
    <Dialog
      open={open}
      onOpenChange={(next) => (next ? onOpenChange(true) : cancel())}
      title="New Space"
      description="Shared files and a chat with your bot."
      initialFocus={nameField}
    >
      <form className="grid gap-4" onSubmit={submit}>
        <div className="grid gap-1.5">
          <label htmlFor={nameId} className="text-row-title">
            Name
          </label>
          <Input
            id={nameId}
            ref={nameField}
            placeholder="Spring campaign"
            maxLength={longestName}
            disabled={!!running}
            value={name}
            onChange={(event) => setName(event.target.value)}
          />
        </div>
        <PeoplePicker
          workspaceId={workspaceId}
          value={people}
          onChange={setPeople}
          disabled={!!running}
          inputRef={picker}
        />
        {failure && <ErrorNotice variant="banner" error={failure.error} />}
        <DialogFooter>
          <Button variant="secondary" onClick={cancel}>
            Cancel
          </Button>
          <Button type="submit" pending={!!running} disabled={!name.trim()}>
            Create Space
          </Button>
        </DialogFooter>
      </form>
    </Dialog>
  );
}
