/*
 * Shows each cloud size as a card, with a switch where the size is available and needs no plan. A
 * flip goes through the pending switches, which lay the choice over the fetched value until the
 * request and the refetch are over. From the two together the list works out which ordinary size
 * is the last one on, and locks it. People who aren't admins see the switches locked.
 */
import { useQuery } from "@tanstack/react-query";
import { useRef } from "react";
import type { ComputerClass } from "~/packages/api/gen/zumo/compute/v1/computer_pb.ts";
import { OrganizationRole } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { computerClient } from "~/pages/api/clients/computer.ts";
import { organizationsQuery } from "~/pages/api/queries.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { Badge } from "~/pages/ui/badge.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { formatCredits } from "~/pages/ui/money.ts";
import { SettingsCard } from "~/pages/ui/settings-rows.tsx";
import { Switch } from "~/pages/ui/switch.tsx";
import { joinFacts } from "../computer-texts.ts";
import { ComputerCard } from "./computer-card.tsx";
import { usePendingSwitches } from "./pending-switches.ts";

interface ComputerSizeListProps {
  readonly organizationId: string;
  readonly classes: readonly ComputerClass[];
}

/** The sizes of cloud computers, of which admins choose those that tasks may use. */
export function ComputerSizeList({ organizationId, classes }: ComputerSizeListProps) {
  // False until the organizations have loaded, so the switches start out locked.
  const { data: isAdmin = false } = useQuery({
    ...organizationsQuery,
    select: ({ organizations }) =>
      organizations.some(({ id, role }) => id === organizationId && role === OrganizationRole.ADMIN),
  });
  const list = useRef<HTMLDivElement>(null);
  // After each change only the list of computers is fetched again; `exact` spares the longer keys
  // that begin with the same parts.
  const { pending, error, flip } = usePendingSwitches(
    "The sizes of computers",
    (classId, enabled) => computerClient.setComputerClassEnabled({ organizationId, classId, enabled }),
    [{ queryKey: queryKeys.computers(organizationId), exact: true }],
    list,
  );
  // A pending false has to win over a fetched true, which `||` would not allow.
  const isOn = ({ id, enabled }: ComputerClass) => pending.get(id) ?? enabled;
  // A size that is only about to be turned on can't yet stand in for another.
  const lastSize = onlySize(classes.filter((one) => one.enabled && isOn(one)));
  return (
    <div ref={list}>
      {!!error && <ErrorNotice variant="banner" error={error} className="mb-3" />}
      <SettingsCard>
        {classes.map((one) => (
          <ComputerCard
            key={one.id}
            remote
            name={one.sizeName}
            badge={
              one.requiredPlan && (
                <Badge tone="premium" className="capitalize">
                  {one.requiredPlan}
                </Badge>
              )
            }
            details={sizeDetails(one)}
            action={
              !one.requiredPlan &&
              one.available && (
                <Switch
                  aria-label={`${one.sizeName} for tasks`}
                  checked={isOn(one)}
                  disabled={!isAdmin || pending.has(one.id) || one === lastSize}
                  onCheckedChange={(enabled) => flip(one.id, enabled)}
                />
              )
            }
          />
        ))}
      </SettingsCard>
    </div>
  );
}

/** Tasks need one ordinary size, so the last of them stays on. */
function onlySize(enabled: readonly ComputerClass[]): ComputerClass | undefined {
  // GPU sizes and those that need a plan can't stand in for an ordinary one. With Small, Large and
  // GPU on, two remain and nothing is locked; once Small is pending off, only Large remains and is
  // locked. The very object from the list is returned, because the caller compares by identity.
  const sizes = enabled.filter(({ gpu, requiredPlan }) => !gpu && !requiredPlan);
  return sizes.length === 1 ? sizes[0] : undefined;
}

/**
 * Zero memory figures drop out, while the vCPUs and the price always show. A size without a GPU,
 * with 4 vCPUs and 16 GB, begins "4 vCPU · 16 GB RAM".
 */
function sizeDetails({ gpuMemoryGib, vcpuCount, memoryGib, hourlyPriceMicros }: ComputerClass): string {
  return joinFacts(
    gpuMemoryGib && `${gpuMemoryGib} GB VRAM`,
    `${vcpuCount} vCPU`,
    memoryGib && `${memoryGib} GB RAM`,
    `${formatCredits(hourlyPriceMicros)} an hour`,
  );
}
