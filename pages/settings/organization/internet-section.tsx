/*
 * Shows which hosts commands may reach and lets an admin change that. InternetSection reads the
 * organization from its scope and maps its setting to an option; a picked option is mapped back to
 * its setting, which goes through useOrganizationSetting to updateOrganization. Whoever isn't an
 * admin sees the option's label as text and no added hosts. The common hosts show for both, folded
 * behind a button.
 */
import { useId, useState } from "react";
import {
  CommandInternet,
  OrganizationRole,
} from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { Button } from "~/pages/ui/button.tsx";
import { SegmentedControl } from "~/pages/ui/segmented.tsx";
import { SettingsField, SettingsSection } from "~/pages/ui/settings-rows.tsx";
import { useOrganizationSetting } from "../organization-setting.ts";
import { SaveStatus } from "../save-status.tsx";
import { useOrganization } from "../scope/organization-scope.tsx";
import { SettingFailure } from "../setting-failure.tsx";
import { AddedHosts } from "./added-hosts.tsx";
import { updateOrganization } from "./update-organization.ts";

/**
 * Has a name of its own because it is both the last option and the fallback for a setting that
 * matches none of them.
 */
const fullAccess = { value: "full", label: "Full", setting: CommandInternet.FULL } as const;

const commandInternetOptions = [
  { value: "off", label: "Off", setting: CommandInternet.OFF },
  { value: "common", label: "Common", setting: CommandInternet.COMMON },
  fullAccess,
] as const;

/** What the agent's commands reach on the internet. */
export function InternetSection() {
  const organization = useOrganization();
  const isAdmin = organization.role === OrganizationRole.ADMIN;
  // Sends this one field alone. updateOrganization adds the name the record holds at that moment,
  // so a rename made meanwhile by someone else stays.
  const { change, isSaving, isSaved, error } = useOrganizationSetting(
    organization.id,
    "commandInternet",
    (commandInternet) => updateOrganization(organization.id, { commandInternet }),
  );
  // A setting that no option carries finds nothing here and shows as "Full", so `current` is never
  // undefined.
  const current =
    commandInternetOptions.find(({ setting }) => setting === organization.commandInternet) ?? fullAccess;
  return (
    <SettingsSection title="Internet">
      <SettingsField
        title="Hosts Zumo can reach"
        hint="While it runs commands in your tasks. Common reaches the hosts below and any you add. Full reaches any public host."
      >
        {isAdmin ? (
          <>
            <SaveStatus saving={isSaving} saved={isSaved} />
            <SegmentedControl
              aria-label="Hosts Zumo can reach"
              value={current.value}
              items={commandInternetOptions}
              onValueChange={(value) => {
                // The control hands back an option's `value`, not its setting: "common" becomes
                // CommandInternet.COMMON here. A value that matches no option changes nothing.
                const next = commandInternetOptions.find((option) => option.value === value);
                if (next) change(next.setting);
              }}
            />
          </>
        ) : (
          <span className="text-sm">{current.label}</span>
        )}
      </SettingsField>
      <SettingFailure error={error} />
      <CommonHosts hosts={organization.commonHosts} />
      {isAdmin && <AddedHosts organizationId={organization.id} />}
    </SettingsSection>
  );
}

function CommonHosts({ hosts }: { readonly hosts: readonly string[] }) {
  // An id made by React stays unique on the page, so the button's `aria-controls` and the list can
  // share it. The list is in the document only while it is open.
  const listId = useId();
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <SettingsField
        title="Common hosts"
        hint={`${hosts.length} hosts Zumo needs: code packages, containers, code hosts, Hugging Face, Blender, Google Fonts, and the model and media providers Zumo uses.`}
      >
        <Button
          variant="secondary"
          size="sm"
          aria-expanded={isOpen}
          aria-controls={listId}
          onClick={() => setOpen(!isOpen)}
        >
          {isOpen ? "Hide hosts" : "Show hosts"}
        </Button>
      </SettingsField>
      {isOpen && (
        <ul
          id={listId}
          aria-label="Common hosts"
          className="grid gap-x-6 gap-y-1 p-4 font-mono text-xs text-fg-secondary sm:grid-cols-2"
        >
          {hosts.map((host) => (
            <li key={host} className="break-all">
              {host}
            </li>
          ))}
        </ul>
      )}
    </>
  );
}
