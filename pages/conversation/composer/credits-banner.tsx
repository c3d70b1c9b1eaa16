import { useQuery } from "@tanstack/react-query";
import { Link } from "@tanstack/react-router";
import { useEffect, useRef } from "react";
import { type CreditWarning, CreditPool, CreditStep } from "~/packages/api/gen/zumo/billing/v1/wallet_pb.ts";
import { walletQuery } from "~/pages/api/credits.ts";
import { workspacesQuery } from "~/pages/api/queries.ts";
import { useIsWorkspaceAdmin, useUserId } from "~/pages/base/people.ts";
import { localKeys } from "~/pages/base/storage-keys.ts";
import { formatMonthDay } from "~/pages/threads/data/month-day.ts";
import { pillActionClass } from "~/pages/ui/floating-pill.tsx";
import { usePersistedFlag } from "~/pages/ui/hooks.ts";
import { CreditsLowIcon, iconSize } from "~/pages/ui/icons.tsx";
import type { DualText } from "./dual-text.ts";
import { QuietNotice } from "./notice.tsx";

interface CreditsBannerProps {
  readonly workspaceId: string;
  /** The agent is working, and so spending. */
  readonly busy: boolean;
}

const shownMs = 6000;
const busyRefetchMs = 15_000;
const idleRefetchMs = 300_000;

/** Warns that credits run low: each step once, for a moment. That they are out is told where it stops the work. */
export function CreditsBanner({ workspaceId, busy }: CreditsBannerProps) {
  const { data: organizationId = "" } = useQuery({
    ...workspacesQuery,
    select: ({ workspaces }) => workspaces.find(({ id }) => id === workspaceId)?.organizationId ?? "",
  });
  const { data: warning, refetch } = useQuery({
    ...walletQuery(organizationId),
    select: ({ creditWarning }) => creditWarning,
    refetchInterval: busy ? busyRefetchMs : idleRefetchMs,
  });
  const wasBusy = useRef(busy);
  useEffect(() => {
    if (wasBusy.current && !busy) void refetch();
    wasBusy.current = busy;
  }, [busy, refetch]);

  if (!warning || warning.step === CreditStep.UNSPECIFIED || warning.step === CreditStep.OUT) return null;
  return (
    <Warning
      key={`${organizationId} ${warning.spell} ${warning.step}`}
      workspaceId={workspaceId}
      organizationId={organizationId}
      warning={warning}
    />
  );
}

interface WarningProps {
  readonly workspaceId: string;
  readonly organizationId: string;
  readonly warning: CreditWarning;
}

function Warning({ workspaceId, organizationId, warning }: WarningProps) {
  const userId = useUserId();
  const isAdmin = useIsWorkspaceAdmin(workspaceId);
  const { spell, step, pool } = warning;
  const key = `${localKeys.creditsHidden}${userId}.${organizationId}.${spell}.${step}`;
  const [isHidden, setHidden] = usePersistedFlag(key);
  const isShown = userId !== "" && !isHidden;
  useEffect(() => {
    if (!isShown) return undefined;
    const timer = setTimeout(() => setHidden(true), shownMs);
    return () => clearTimeout(timer);
  }, [isShown, setHidden]);

  if (!isShown) return null;
  const action = step === CreditStep.MONTH_USED ? undefined : actionFor(pool, isAdmin);
  return (
    <QuietNotice icon={<CreditsLowIcon size={iconSize.sm} aria-hidden />} text={creditWarningText(warning)}>
      {action && (
        <Link to="/settings/organization/billing" className={pillActionClass}>
          {action}
        </Link>
      )}
    </QuietNotice>
  );
}

function actionFor(pool: CreditPool, isAdmin: boolean): string | undefined {
  if (pool !== CreditPool.FREE) return "Buy credits";
  return isAdmin ? "Upgrade" : undefined;
}

export function creditWarningText({
  step,
  pool,
  resetsAt,
}: Pick<CreditWarning, "step" | "pool" | "resetsAt">): DualText {
  if (step === CreditStep.MONTH_USED) {
    return {
      long: "This month’s credits are used. Now using bought credits.",
      short: "Now using bought credits",
    };
  }
  const isLast = step === CreditStep.USED_90;
  const percent = isLast ? 90 : 75;
  const reset = isLast && resetsAt ? ` They reset ${formatMonthDay(Number(resetsAt.seconds))}.` : "";
  return {
    long: `You’ve used ${percent}% of ${creditPoolWords(pool)}.${reset}`,
    short: `${percent}% of credits used`,
  };
}

function creditPoolWords(pool: CreditPool): string {
  switch (pool) {
    case CreditPool.BOUGHT:
      return "your bought credits";
    case CreditPool.FREE:
      return "your free credits";
    case CreditPool.MONTH:
    case CreditPool.UNSPECIFIED:
    default:
      return "this month’s credits";
  }
}
