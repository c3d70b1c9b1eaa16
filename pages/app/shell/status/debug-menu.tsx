import { useQuery } from "@tanstack/react-query";
import type { OrganizationFeature } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { useActiveOrganizationId } from "~/pages/base/active-ids.ts";
import { Spinner } from "~/pages/ui/button.tsx";
import { DebugIcon, iconSize } from "~/pages/ui/icons.tsx";
import {
  Menu,
  MenuCheckboxItem,
  MenuContent,
  MenuGroup,
  MenuGroupLabel,
  MenuTrigger,
} from "~/pages/ui/menu.tsx";
import { featureFlagsQuery, useFeatureFlag } from "./feature-flags.ts";

/** The organization's switches, for whoever may list them. */
export function DebugMenu() {
  const organizationId = useActiveOrganizationId();
  const { data } = useQuery(featureFlagsQuery(organizationId));
  if (!data) return null;
  return (
    <div className="mt-auto pt-3">
      <Menu>
        <MenuTrigger className="flex h-8 w-full shrink-0 items-center gap-2 rounded-lg border border-dashed border-line-strong px-2 text-xs text-fg-tertiary transition-colors hover:text-fg data-popup-open:text-fg">
          <DebugIcon size={iconSize.sm} />
          <span className="truncate">Debug</span>
        </MenuTrigger>
        <MenuContent side="top" align="start">
          <MenuGroup>
            <MenuGroupLabel>Flags</MenuGroupLabel>
            {data.features.map((feature) => (
              <FeatureFlagToggle key={feature.name} organizationId={organizationId} feature={feature} />
            ))}
          </MenuGroup>
        </MenuContent>
      </Menu>
    </div>
  );
}

interface FeatureFlagToggleProps {
  readonly organizationId: string;
  readonly feature: OrganizationFeature;
}

function FeatureFlagToggle({ organizationId, feature: { name, enabled } }: FeatureFlagToggleProps) {
  const flag = useFeatureFlag(organizationId, name);
  return (
    <MenuCheckboxItem checked={enabled} onCheckedChange={(next) => flag.change(next)}>
      <span className="min-w-0 truncate">{name}</span>
      {flag.isSaving && <Spinner size="sm" label={`Saving ${name}`} />}
    </MenuCheckboxItem>
  );
}
