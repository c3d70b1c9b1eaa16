/*
 * Draws an add form above the rows of hosts that an organization added. The state lives in
 * useAddedHosts: typing goes into its text, submitting calls its `add`, and a row's button calls
 * its `remove` with that row's id and host. What comes back shows as a save status, a banner with
 * a retry when the list can't be read, a notice for a failed addition and another for a failed
 * removal.
 */
import { useRef } from "react";
import { Button } from "~/pages/ui/button.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { Input } from "~/pages/ui/input.tsx";
import { SettingsField } from "~/pages/ui/settings-rows.tsx";
import { SaveStatus } from "../save-status.tsx";
import { SettingFailure } from "../setting-failure.tsx";
import { useAddedHosts } from "./use-added-hosts.ts";

/** The hosts that commands reach besides the common ones. */
export function AddedHosts({ organizationId }: { readonly organizationId: string }) {
  const form = useRef<HTMLFormElement>(null);
  // The ref is still null while this first renders and is set once the form is mounted, so the
  // hook gets the ref itself and not an element.
  const hosts = useAddedHosts(organizationId, form);
  const { list, addFailure, removeFailure } = hosts;
  return (
    <>
      <form
        ref={form}
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and load a page, and the hook's
          // state would be lost.
          event.preventDefault();
          hosts.add();
        }}
      >
        <SettingsField title="Added hosts" hint="Reached with Common, for everyone in the organization.">
          <SaveStatus saving={hosts.isAdding} saved={hosts.isAdded} text="Adding…" />
          <Input
            aria-label="Host to add for everyone"
            placeholder="*.example.com"
            autoComplete="off"
            spellCheck={false}
            className="w-60 flex-1"
            value={hosts.typed}
            onChange={({ target }) => hosts.setTyped(target.value)}
          />
          <Button type="submit" variant="secondary">
            Add
          </Button>
        </SettingsField>
      </form>
      {list.isError && (
        <div className="p-4">
          <ErrorNotice variant="banner" error={list.error} retry={list.refetch} retrying={list.isFetching} />
        </div>
      )}
      <SettingFailure error={addFailure?.error}>{addFailure?.what}</SettingFailure>
      <SettingFailure error={removeFailure?.error}>{removeFailure?.what}</SettingFailure>
      {hosts.rows.map(({ id, host, hint, isRemovable }) => (
        <SettingsField key={id} title={<span className="font-mono break-all">{host}</span>} hint={hint}>
          <Button
            variant="secondary"
            size="sm"
            aria-label={`Remove access to ${host}`}
            disabled={!isRemovable}
            onClick={() => hosts.remove(id, host)}
          >
            Remove
          </Button>
        </SettingsField>
      ))}
    </>
  );
}
