/*
 * A text field with its own save button, and the pair of them that edits a name and a handle. What
 * is typed lives in `edit`, which stays undefined until somebody changes the text. A keystroke
 * goes through `typed`, while `finished` makes the text that is compared and saved. A save runs
 * `onSave`, waits for the queries to be refreshed and only then drops the edit, so the field goes
 * from the typed text to the stored one without showing the old one in between.
 */
import { useQueryClient, type QueryKey } from "@tanstack/react-query";
import { useState, type FormEvent } from "react";
import { longestName } from "~/packages/agreed/limits.ts";
import { slugify, trimTrailingHyphens } from "~/pages/api/slug.ts";
import { useRequest, useSentRequests } from "~/pages/api/use-request.ts";
import { Button } from "~/pages/ui/button.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { Input } from "~/pages/ui/input.tsx";
import { SettingsField } from "~/pages/ui/settings-rows.tsx";
import { useLateFailure } from "~/pages/ui/use-late-failure.ts";

/** All texts of a person's or an organization's identity: they are saved one at a time. */
const kind = "identity";

export const displayNameHint = "The name people see in Zumo.";

interface FieldProps {
  readonly id: string;
  readonly title: string;
  readonly hint: string;
  readonly value: string;
  readonly invalidates: readonly QueryKey[];
  readonly onSave: (value: string) => Promise<unknown>;
  /** What a keystroke makes of the text. */
  readonly typed?: (text: string) => string;
  /** What is saved of it, and compared. */
  readonly finished?: (text: string) => string;
  /**
   * Measured on the finished text: with a minimum of 3, a handle typed as "ab-" counts as "ab" and
   * can't be saved.
   */
  readonly minLength?: number;
  readonly maxLength?: number;
}

export function IdentityTextField({
  id,
  title,
  hint,
  value,
  invalidates,
  onSave,
  typed = (text) => text,
  finished = (text) => text.trim(),
  minLength = 1,
  maxLength,
}: FieldProps) {
  const queries = useQueryClient();
  const [edit, setEdit] = useState<string>();
  const tellLate = useLateFailure();
  const save = useRequest({
    about: [kind, id],
    async send(text: string) {
      // If this fails, the steps below don't run, and the typed text stays in the field for
      // another try.
      await onSave(text);
      await Promise.all(invalidates.map((queryKey) => queries.invalidateQueries({ queryKey })));
      setEdit(undefined);
    },
    onError: (error) => tellLate(`${title} wasn’t saved`, error),
  });
  // Looks at the requests of all fields of this kind, not just at this one's.
  const isSaving = [...useSentRequests(kind).values()].some(({ isPending }) => isPending);
  // An edit wins even when it is empty, as `??` passes over undefined only. Without one, a save
  // under way shows the text it sent, not the value it is about to replace.
  const shown = edit ?? (save.isPending ? save.sent : undefined) ?? value;
  const next = finished(shown);
  // Enter submits as well, but not while the button is disabled, as browsers then hold back the
  // form.
  const submit = (event: FormEvent) => {
    event.preventDefault();
    void save.start(next);
  };
  return (
    <form onSubmit={submit}>
      <SettingsField title={<label htmlFor={id}>{title}</label>} hint={hint}>
        <Input
          id={id}
          value={shown}
          maxLength={maxLength}
          disabled={save.isPending}
          className="w-60 flex-1"
          onChange={({ target }) => {
            save.forget();
            setEdit(typed(target.value));
          }}
        />
        <Button
          type="submit"
          variant="secondary"
          aria-label={`Save ${title.toLowerCase()}`}
          disabled={edit === undefined || next.length < minLength || next === value || isSaving}
          pending={save.isPending}
        >
          Save
        </Button>
        <span role="status" className="sr-only">
          {save.isSuccess && "Saved"}
        </span>
      </SettingsField>
      {/* It is about what is typed here, and goes with that. */}
      {edit !== undefined && !!save.error && (
        <ErrorNotice variant="banner" error={save.error} className="mx-4 mb-4" />
      )}
    </form>
  );
}

interface NameAndHandleProps {
  readonly name: string;
  readonly slug: string;
  readonly invalidates: readonly QueryKey[];
  readonly onSave: (name: string, slug: string) => Promise<unknown>;
}

/**
 * Each field sends its new text along with the stored value of the other, not with what is typed
 * there. Two saves at once would each carry the other's old text, and the later one would undo the
 * earlier.
 */
export function NameAndHandleFields({ name, slug, invalidates, onSave }: NameAndHandleProps) {
  return (
    <>
      <IdentityTextField
        id="display-name"
        title="Name"
        hint={displayNameHint}
        value={name}
        maxLength={longestName}
        invalidates={invalidates}
        onSave={(next) => onSave(next, slug)}
      />
      <IdentityTextField
        id="handle"
        title="Handle"
        hint="Stays the same when you rename. 3 to 48 lowercase letters, numbers and hyphens."
        value={slug}
        typed={slugify}
        finished={trimTrailingHyphens}
        minLength={3}
        invalidates={invalidates}
        onSave={(next) => onSave(name, next)}
      />
    </>
  );
}
