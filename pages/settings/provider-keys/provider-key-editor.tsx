/*
 * Shows a form with one field per entry in the provider's list, and saves the result as the
 * organization's key. Typed text is kept by field name, turned into secrets and settings by
 * `providerInput`, and sealed and sent by the mutation in `useSave`. A success writes the new
 * record into the cached key list, reports a text to the parent and has the list read again; a
 * failure stays in the form as a banner until the next edit.
 */
import { create } from "@bufbuild/protobuf";
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { type FormEvent, useEffect, useRef, useState } from "react";
import {
  type ModelProvider,
  ProviderKeySchema,
} from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { Button } from "~/pages/ui/button.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { useLateFailure } from "~/pages/ui/use-late-failure.ts";
import { providerInput } from "./key-facts.ts";
import { ProviderKeyField } from "./provider-key-field.tsx";
import { providerKeysQuery } from "./queries.ts";
import { sealProviderCredential } from "./seal-provider-credential.ts";

interface ProviderKeyEditorProps {
  readonly id: string;
  readonly provider: ModelProvider;
  readonly organizationId: string;
  /** Keys can be saved right now. */
  readonly enabled: boolean;
  readonly onSaved: (text: string) => void;
  readonly onClose: () => void;
}

/** Takes a provider's key. What is typed lives here alone, and goes with it. */
export function ProviderKeyEditor(props: ProviderKeyEditorProps) {
  const { id, provider, organizationId, enabled, onSaved, onClose } = props;
  const form = useRef<HTMLFormElement>(null);
  const [typed, setTyped] = useState<Readonly<Record<string, string>>>({});
  const save = useSave(provider, organizationId, onSaved);
  const input = providerInput(provider, typed);
  // An empty string among the secrets or the settings is enough to keep the form from being sent.
  const isFilled = Object.values({ ...input.secrets, ...input.settings }).every(Boolean);
  const isDisabled = save.isPending || !enabled;

  // A field that was off while its key was checked has lost the focus, too.
  useEffect(() => {
    // This runs on mount as well as when a save ends, because `isPending` is false both times.
    if (!save.isPending) form.current?.querySelector<HTMLElement>("input, textarea, button")?.focus();
  }, [save.isPending]);

  const submit = (event: FormEvent) => {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    if (!isDisabled && isFilled) save.mutate(input);
  };
  return (
    <form ref={form} id={id} className="mt-4 grid gap-4" onSubmit={submit}>
      {provider.fields.map((field) => (
        <ProviderKeyField
          key={field.name}
          provider={provider}
          field={field}
          value={typed[field.name] ?? field.defaultValue}
          disabled={isDisabled}
          onChange={(text) => {
            // The error belongs to the text that was sent, so it goes with the first edit. Fields
            // are off during a save, so this doesn't let go of a running one.
            save.reset();
            setTyped((before) => ({ ...before, [field.name]: text }));
          }}
        />
      ))}
      {save.error && <ErrorNotice variant="banner" error={save.error} />}
      <div className="flex flex-wrap items-center gap-2">
        <Button type="submit" size="sm" pending={save.isPending} disabled={isDisabled || !isFilled}>
          Save key
        </Button>
        <Button variant="secondary" size="sm" disabled={save.isPending} onClick={onClose}>
          Cancel
        </Button>
        {save.isPending && <output className="text-meta">Checking with {provider.name}…</output>}
      </div>
    </form>
  );
}

function useSave({ id, name }: ModelProvider, organizationId: string, onSaved: (text: string) => void) {
  const queries = useQueryClient();
  const { queryKey } = providerKeysQuery(organizationId);
  const tellLate = useLateFailure();
  return useMutation({
    // The record holds what was typed.
    gcTime: 0,
    mutationFn: (input: ReturnType<typeof providerInput>) =>
      sealProviderCredential(organizationId, id, input),
    onSuccess({ note }, { secrets, settings }) {
      // The record is built from what was sent, so the row can change before the list is read
      // again. A key ending in "wxyz" gives that as `last4`, and a provider without an "api_key"
      // field gives an empty text.
      const saved = create(ProviderKeySchema, {
        provider: id,
        last4: secrets["api_key"]?.slice(-4) ?? "",
        settings,
      });
      queries.setQueryData(queryKey, (list) => {
        // With no list in the cache there is nothing to change, and undefined leaves it so.
        if (!list) return undefined;
        // A replaced key keeps its place, since the list's order is the order in which keys are
        // tried. A new one goes to the end.
        const hadOne = list.keys.some(({ provider }) => provider === id);
        const keys = hadOne
          ? list.keys.map((key) => (key.provider === id ? saved : key))
          : [...list.keys, saved];
        return { ...list, keys };
      });
      onSaved([`${name} key saved and checked.`, note].filter(Boolean).join(" "));
      // Not awaited, so the save doesn't stay pending while the list is read.
      void queries.invalidateQueries({ queryKey });
    },
    onError: (error) => tellLate(`${name} key wasn’t saved`, error),
  });
}
