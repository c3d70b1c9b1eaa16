import { timestampDate } from "@bufbuild/protobuf/wkt";
import type { GetWalletResponse, WalletActivity } from "~/packages/api/gen/zumo/billing/v1/wallet_pb.ts";
import { EmptyState } from "~/pages/ui/empty-state.tsx";
import { formatShortDate } from "~/pages/ui/format.ts";
import { formatCredits } from "~/pages/ui/money.ts";
import { MoreRows } from "~/pages/ui/more-rows.tsx";
import { SettingsField, SettingsSection } from "~/pages/ui/settings-rows.tsx";
import { Skeleton, SkeletonRows } from "~/pages/ui/skeleton.tsx";
import { activityHint, creditSourceName, walletActivityKind } from "./credit-rules.ts";

interface ActivitySectionProps {
  /** Absent while the first of it loads. */
  readonly activity: readonly WalletActivity[] | undefined;
  readonly wallet: GetWalletResponse | undefined;
  /** Why no more of it came. */
  readonly error: unknown;
  readonly isLoadingMore: boolean;
  readonly onMore: (() => void) | undefined;
}

/** What was added to the credits, and what was taken away unused. */
export function ActivitySection({ activity, wallet, error, isLoadingMore, onMore }: ActivitySectionProps) {
  return (
    <SettingsSection title="Activity">
      {!activity && (
        <Skeleton label="Loading activity">
          <SkeletonRows count={3} size="card" />
        </Skeleton>
      )}
      {activity?.length === 0 && (
        <EmptyState
          size="section"
          title="No activity yet"
          description="Credits added and expired appear here."
        />
      )}
      {activity?.map((item) => {
        const { verb, isTaken } = walletActivityKind(item.kind);
        const date = item.createdAt && formatShortDate(timestampDate(item.createdAt));
        return (
          <SettingsField
            key={item.id}
            title={`${creditSourceName(item.source)} ${verb}`}
            hint={[date, activityHint(item, activity, wallet)].filter(Boolean).join(" · ")}
          >
            <span className="text-sm tabular-nums">
              {isTaken ? "−" : "+"}
              {formatCredits(item.amountMicros)}
            </span>
          </SettingsField>
        );
      })}
      {onMore && <MoreRows pending={isLoadingMore} error={error} onClick={onMore} />}
    </SettingsSection>
  );
}
