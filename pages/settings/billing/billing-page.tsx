import { timestampDate } from "@bufbuild/protobuf/wkt";
import { useInfiniteQuery, useQuery, useQueryClient } from "@tanstack/react-query";
import { getRouteApi, useNavigate } from "@tanstack/react-router";
import { useEffect, useRef, useState } from "react";
import { OfferingPlacement } from "~/packages/api/gen/zumo/analytics/v1/analytics_pb.ts";
import { BillingStore } from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import { OrganizationRole } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { billingQuery, walletQuery } from "~/pages/api/credits.ts";
import { billingClient } from "~/pages/api/clients/billing.ts";
import { walletClient } from "~/pages/api/clients/wallet.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { PageHeading } from "~/pages/ui/page-pieces.tsx";
import { FirstQueryError } from "~/pages/ui/query-state.tsx";
import { useOrganization } from "../scope/organization-scope.tsx";
import { ActivitySection } from "./activity-section.tsx";
import { BuyCreditsDialog } from "./buy-credits-dialog.tsx";
import { ChangePlanDialog } from "./change-plan-dialog.tsx";
import { CreditAsks } from "./credit-asks.tsx";
import { type PendingTopUp, purchasableCreditPacks, topUpArrived } from "./credit-rules.ts";
import { ExtraUsageSection } from "./extra-usage-section.tsx";
import { canChangePlan, type PendingCheckout, type PendingUpgrade, planLanded } from "./plan-rules.ts";
import { PlanSection } from "./plan-section.tsx";

const route = getRouteApi("/settings/organization/billing");

/** How often to look for a payment that is made in the browser. */
const pollMs = 2000;
const activityPage = 10;

/** The organization's plan and credits. */
export function BillingPage() {
  const { id: organizationId, role } = useOrganization();
  const isAdmin = role === OrganizationRole.ADMIN;
  const { plan: focused } = route.useSearch();
  const navigate = useNavigate();
  const [isChanging, setChanging] = useState(false);
  const [isBuying, setBuying] = useState(false);
  const [paying, setPaying] = useState<PendingCheckout>();
  const [upgrading, setUpgrading] = useState<PendingUpgrade>();
  const [toppingUp, setToppingUp] = useState<PendingTopUp>();

  const billing = useQuery({
    ...billingQuery(organizationId),
    retry: false,
    refetchInterval: ({ state: { data } }) => {
      const isAwaited =
        (paying && !(data && planLanded(paying, data))) || (upgrading && data?.plan !== upgrading.plan.id);
      return isAwaited ? pollMs : false;
    },
  });
  const wallet = useQuery({
    ...walletQuery(organizationId),
    refetchInterval: ({ state: { data } }) => (toppingUp && !topUpArrived(toppingUp, data) ? pollMs : false),
  });
  const activity = useWalletActivity(organizationId);
  const offering = useQuery({
    queryKey: queryKeys.offering(organizationId, OfferingPlacement.SETTINGS),
    queryFn: ({ signal }) =>
      billingClient.getOffering(
        { placement: OfferingPlacement.SETTINGS, organizationId, store: BillingStore.STRIPE },
        { signal },
      ),
    retry: false,
  });

  const current = billing.data;
  const packages = offering.data?.offering?.cards.flatMap((card) => card.packages) ?? [];
  const mayChange = !!current && canChangePlan(current, packages, isAdmin);
  const isPaid =
    !!current &&
    ((!!paying && planLanded(paying, current)) || (!!upgrading && current.plan === upgrading.plan.id));
  const isAdded = !!toppingUp && topUpArrived(toppingUp, wallet.data);
  const packs = purchasableCreditPacks(current);
  useFreshCredits(organizationId, current && `${current.plan} ${current.store}`, isAdded);

  const isFocusRefused = !!focused && !!current && !offering.isPending && !(isAdmin && mayChange);
  useEffect(() => {
    if (isFocusRefused) void navigate({ to: "/settings/organization/billing", replace: true });
  }, [isFocusRefused, navigate]);

  const openPlans = () => {
    setChanging(true);
    void billing.refetch();
  };
  const failure = FirstQueryError(billing, wallet, activity);
  return (
    <>
      <PageHeading title="Billing" description="Your organization’s plan and credits." />
      {failure ?? (
        <>
          {isAdmin && <CreditAsks asks={wallet.data?.creditAsks ?? []} />}
          <PlanSection
            organizationId={organizationId}
            isAdmin={isAdmin}
            billing={current}
            wallet={wallet.data}
            packages={packages}
            onChangePlan={openPlans}
          />
          <ExtraUsageSection
            wallet={wallet.data}
            canBuy={current?.canBuyCredit}
            onBuy={packs.length && wallet.data ? () => setBuying(true) : undefined}
            onUpgrade={
              current?.canBuyCredit === false &&
              current.store === BillingStore.UNSPECIFIED &&
              packages.some(({ purchasable }) => purchasable)
                ? openPlans
                : undefined
            }
          />
          <ActivitySection
            activity={activity.data?.pages.flatMap((page) => page.activity)}
            wallet={wallet.data}
            error={activity.isFetchNextPageError ? activity.error : undefined}
            isLoadingMore={activity.isFetchingNextPage}
            onMore={activity.hasNextPage ? () => void activity.fetchNextPage() : undefined}
          />
        </>
      )}
      {current && (
        <ChangePlanDialog
          open={isChanging || (!!focused && isAdmin && mayChange)}
          onOpenChange={(isOpen) => {
            setChanging(isOpen);
            if (focused) void navigate({ to: "/settings/organization/billing", replace: true });
          }}
          onClosed={() => {
            setPaying(undefined);
            setUpgrading(undefined);
          }}
          organizationId={organizationId}
          focused={focused}
          current={current.plan}
          billed={current.store === BillingStore.STRIPE}
          next={
            current.nextPlan && current.nextPlanAt
              ? { plan: current.nextPlan, at: timestampDate(current.nextPlanAt) }
              : undefined
          }
          plans={current.plans}
          offering={offering.data?.offering}
          pricesUnavailable={offering.isError || (offering.data?.pricesUnavailable ?? false)}
          retry={() => void offering.refetch()}
          retrying={offering.isFetching}
          paying={paying}
          onPaying={(next) => {
            setPaying(next);
            if (next) setChanging(true);
          }}
          upgrading={upgrading}
          onUpgrading={(next) => {
            setUpgrading(next);
            if (next) setChanging(true);
          }}
          pendingInvoiceUrl={
            upgrading && current.pendingPlan === upgrading.plan.id ? current.pendingInvoiceUrl : undefined
          }
          paid={isPaid}
        />
      )}
      {packs.length > 0 && wallet.data && (
        <BuyCreditsDialog
          open={isBuying}
          onOpenChange={setBuying}
          organizationId={organizationId}
          packs={packs}
          grants={wallet.data.grants}
          toppingUp={toppingUp}
          added={isAdded}
          onToppingUp={setToppingUp}
        />
      )}
    </>
  );
}

function useWalletActivity(organizationId: string) {
  return useInfiniteQuery({
    queryKey: queryKeys.wallet(organizationId, "activity"),
    queryFn: ({ pageParam, signal }) =>
      walletClient.listWalletActivity(
        { organizationId, pageSize: activityPage, pageToken: pageParam },
        { signal },
      ),
    initialPageParam: "",
    getNextPageParam: ({ nextPageToken }) => nextPageToken || undefined,
    retry: false,
  });
}

/** Credits follow the plan, and bought ones show among what happened. */
function useFreshCredits(organizationId: string, plan: string | undefined, isAdded: boolean): void {
  const queries = useQueryClient();
  const lastPlan = useRef(plan);
  useEffect(() => {
    if (lastPlan.current && plan !== lastPlan.current)
      void queries.invalidateQueries({ queryKey: queryKeys.wallet(organizationId) });
    lastPlan.current = plan;
  }, [queries, organizationId, plan]);
  useEffect(() => {
    if (isAdded) void queries.invalidateQueries({ queryKey: queryKeys.wallet(organizationId, "activity") });
  }, [queries, organizationId, isAdded]);
}
