import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { keepPreviousData, useQuery } from "@tanstack/react-query";
import { getRouteApi, useNavigate } from "@tanstack/react-router";
import type { ReactNode } from "react";
import { type ModelUsage, UsageKind } from "~/packages/api/gen/zumo/billing/v1/wallet_pb.ts";
import { organizationClient } from "~/pages/api/clients/organization.ts";
import { walletClient } from "~/pages/api/clients/wallet.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { EmptyState } from "~/pages/ui/empty-state.tsx";
import { formatCredits } from "~/pages/ui/money.ts";
import { PageHeading } from "~/pages/ui/page-pieces.tsx";
import { FirstQueryError, QueryState } from "~/pages/ui/query-state.tsx";
import { Select } from "~/pages/ui/select.tsx";
import { SettingsField, SettingsSection } from "~/pages/ui/settings-rows.tsx";
import { Skeleton, SkeletonCardList, SkeletonRows } from "~/pages/ui/skeleton.tsx";
import { useOrganization } from "../scope/organization-scope.tsx";
import { StorageSection } from "./storage-section.tsx";
import {
  usageHint,
  usageKindOf,
  type UsagePeriod,
  usagePeriodRange,
  usageTitle,
  usageValue,
} from "./usage-rows.ts";

const usagePeriods: readonly { readonly value: UsagePeriod; readonly label: string }[] = [
  { value: "month", label: "This month" },
  { value: "30d", label: "Last 30 days" },
];

const usageGroups = [
  { title: "Thinking", kind: UsageKind.THINKING },
  { title: "Media", kind: UsageKind.MEDIA },
  { title: "Compute", kind: UsageKind.COMPUTE },
] as const;

const route = getRouteApi("/settings/organization/usage");

/** What the organization's work cost, and how much it stores. */
export function UsagePage() {
  const { id: organizationId } = useOrganization();
  const navigate = useNavigate();
  const { period = "month" } = route.useSearch();
  const storage = useQuery({
    queryKey: queryKeys.storageUsage(organizationId),
    queryFn: ({ signal }) => organizationClient.getStorageUsage({ organizationId }, { signal }),
    retry: false,
  });
  const usage = useQuery({
    queryKey: queryKeys.wallet(organizationId, "usage", period),
    queryFn: ({ signal }) => {
      const { start, end } = usagePeriodRange(period);
      const range = { start: timestampFromMs(start), end: timestampFromMs(end) };
      return walletClient.summarizeUsage({ organizationId, ...range }, { signal });
    },
    retry: false,
    placeholderData: keepPreviousData,
  });
  const models = usage.data?.models ?? [];
  const isOutdated = usage.isPlaceholderData;
  return (
    <>
      <PageHeading
        title="Usage"
        description="The credits your organization used, and its storage against its limit."
      />
      {storage.isError && !storage.data ? (
        FirstQueryError(storage, usage)
      ) : (
        <>
          <SettingsSection
            title="Credits used"
            action={
              <Select
                aria-label="Period"
                size="sm"
                className="w-36"
                items={usagePeriods}
                value={period}
                onValueChange={(next) =>
                  void navigate({
                    to: "/settings/organization/usage",
                    search: next === "30d" ? { period: next } : {},
                    resetScroll: false,
                  })
                }
              />
            }
          >
            <QueryState
              // A total that is known stays when it can't be read anew.
              query={{
                ...usage,
                isError: usage.isLoadingError,
                // That nothing was used in one period says nothing of another.
                isPending: usage.isPending || (isOutdated && !models.length),
              }}
              error="page"
              pending={
                <Skeleton label="Loading credits used">
                  <SkeletonRows count={1} size="card" />
                </Skeleton>
              }
              isEmpty={!models.length}
              empty={
                <EmptyState
                  size="section"
                  title="Nothing used in this period"
                  description="The credits each model and cloud computer used appear here."
                />
              }
            >
              <Figures isOutdated={isOutdated}>
                <TotalRow amount={usage.data?.chargedMicros ?? 0n} />
              </Figures>
            </QueryState>
          </SettingsSection>
          {usageGroups.map(({ title, kind }) => {
            const rows = models.filter((row) => usageKindOf(row) === kind);
            return (
              rows.length > 0 && (
                <Figures key={title} isOutdated={isOutdated}>
                  <UsageGroup title={title} rows={rows} />
                </Figures>
              )
            );
          })}
          {storage.isPending && <SkeletonCardList label="Loading storage usage" rows={2} className="mt-8" />}
          {storage.data && (
            <StorageSection
              usage={storage.data}
              isRefreshing={storage.isFetching}
              onRefresh={() => void storage.refetch()}
            />
          )}
        </>
      )}
    </>
  );
}

interface FiguresProps {
  /** Another period is on its way. */
  readonly isOutdated: boolean;
  readonly children: ReactNode;
}

function Figures({ isOutdated, children }: FiguresProps) {
  return (
    <div aria-busy={isOutdated} className={cn("transition-opacity", isOutdated && "opacity-60")}>
      {children}
    </div>
  );
}

interface UsageGroupProps {
  readonly title: string;
  readonly rows: readonly ModelUsage[];
}

function UsageGroup({ title, rows }: UsageGroupProps) {
  return (
    <SettingsSection title={title}>
      {rows.map((row) => (
        <SettingsField key={row.model} title={usageTitle(row)} hint={usageHint(row) || undefined}>
          <span className="text-sm tabular-nums">{usageValue(row)}</span>
        </SettingsField>
      ))}
      <TotalRow amount={rows.reduce((sum, { chargedMicros }) => sum + chargedMicros, 0n)} />
    </SettingsSection>
  );
}

function TotalRow({ amount }: { readonly amount: bigint }) {
  return (
    <SettingsField title="Total">
      <span className="text-sm font-medium tabular-nums">{formatCredits(amount)}</span>
    </SettingsField>
  );
}
