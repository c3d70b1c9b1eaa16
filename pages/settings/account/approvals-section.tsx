/*
 * Shows and changes how often the agent asks before it acts in an organization. The current mode
 * is looked up in a fixed list of options, which feeds both the control and the hint. A pick is
 * turned back into its mode and saved through useOrganizationSetting, whose state drives the
 * saving mark and the failure notice.
 */
import { ApprovalMode, type Organization } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { organizationClient } from "~/pages/api/clients/organization.ts";
import { SegmentedControl } from "~/pages/ui/segmented.tsx";
import { SettingsField, SettingsSection } from "~/pages/ui/settings-rows.tsx";
import { useOrganizationSetting } from "../organization-setting.ts";
import { SaveStatus } from "../save-status.tsx";
import { SettingFailure } from "../setting-failure.tsx";
import { SteadyText } from "../steady-text.tsx";

interface ApprovalOption {
  /**
   * What the control works with, while mode is what the server stores; the two are matched through
   * the options list.
   */
  readonly value: "auto" | "manual" | "allow_all";
  readonly label: string;
  readonly mode: ApprovalMode;
  readonly line: string;
}

/**
 * Exported because the loading placeholder of the profile section shows its line as well. It is
 * also the fallback for an unknown mode.
 */
export const autoApproval: ApprovalOption = {
  value: "auto",
  label: "Auto",
  mode: ApprovalMode.AUTO,
  line: "Runs routine work. Asks when a task goes over 10,000 credits, before sharing files, or anything risky.",
};

const approvalModeOptions: readonly ApprovalOption[] = [
  autoApproval,
  { value: "manual", label: "Manual", mode: ApprovalMode.MANUAL, line: "Asks before every action." },
  {
    value: "allow_all",
    label: "Allow all",
    mode: ApprovalMode.ALLOW_ALL,
    line: "Never asks, even before spending money or sharing your files.",
  },
];

/** When the agent asks the person before it acts for them in this organization. */
export function ApprovalsSection({ organization }: { readonly organization: Organization }) {
  const { id, approvalMode } = organization;
  const { change, isSaving, isSaved, error } = useOrganizationSetting(id, "approvalMode", (mode) =>
    organizationClient.updateProfile({ organizationId: id, approvalMode: mode }),
  );
  // A mode with no option here, such as an unspecified one, is shown as Auto. The fallback is the
  // same object as in the list, so the indexOf below finds it and never gives -1.
  const current = approvalModeOptions.find(({ mode }) => mode === approvalMode) ?? autoApproval;
  return (
    <SettingsSection title="Approvals">
      <SettingsField
        title="When to ask"
        hint={
          <SteadyText
            texts={approvalModeOptions.map(({ line }) => line)}
            current={approvalModeOptions.indexOf(current)}
          />
        }
      >
        <SaveStatus saving={isSaving} saved={isSaved} />
        <SegmentedControl
          aria-label="Approvals"
          value={current.value}
          items={approvalModeOptions}
          onValueChange={(value) => {
            // The control hands back the text value, so the mode is looked up again; a value
            // without an option saves nothing.
            const next = approvalModeOptions.find((option) => option.value === value);
            if (next) change(next.mode);
          }}
        />
      </SettingsField>
      <SettingFailure error={error} />
    </SettingsSection>
  );
}
