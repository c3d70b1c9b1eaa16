import { useQuery } from "@tanstack/react-query";
import { useLocation } from "@tanstack/react-router";
import { type ReactNode, useState } from "react";
import { sessionQuery } from "~/pages/api/queries.ts";
import { iosAppStoreLink } from "~/pages/base/store-links.ts";
import { macDownloadUrl } from "~/pages/platform/media.ts";
import { type NavigationItem } from "~/pages/settings/scope/settings-destinations.ts";
import { SettingsNavigation, useFilteredItems } from "~/pages/settings/scope/settings-navigation.tsx";
import { useSignOut } from "~/pages/signin/use-sign-out.tsx";
import { BrandLogoLink } from "~/pages/ui/brand-logo-link.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { CloseButton, IconButton } from "~/pages/ui/icon-button.tsx";
import {
  ApiIcon,
  BillingIcon,
  ComputerIcon,
  HomeIcon,
  iconSize,
  MenuIcon,
  PeopleIcon,
  PersonIcon,
  PhoneIcon,
  SignOutIcon,
} from "~/pages/ui/icons.tsx";
import { listRowVariants } from "~/pages/ui/rows.tsx";
import { NavigationDrawer } from "./frame/navigation-drawer.tsx";
import { Rail, RailLink } from "./frame/rail.tsx";
import { DockedSidebar, PageColumn, ShellRoot } from "./frame/shell-parts.tsx";
import { ServiceStatusStrip } from "./status/service-status-strip.tsx";

/** Where the web portal leads: only the account and the organization are managed there. */
const portalNavItems: readonly NavigationItem[] = [
  { title: "Home", to: "/settings", icon: HomeIcon },
  { title: "Account", to: "/settings/account", icon: PersonIcon },
  { title: "Members", to: "/settings/organization/people", icon: PeopleIcon },
  { title: "Billing", to: "/settings/organization/billing", icon: BillingIcon },
  { title: "API keys", to: "/settings/organization/api-keys", icon: ApiIcon, feature: "publicApi" },
];

const navigationName = "Portal navigation";

/** The frame of the web portal. */
export function PortalShell({ children }: { readonly children: ReactNode }) {
  const isSignedIn = useQuery({ ...sessionQuery, select: ({ user }) => !!user }).data ?? false;
  const path = useLocation({ select: ({ pathname }) => pathname.replace(/(.)\/$/, "$1") });
  const items = useFilteredItems(portalNavItems);
  const [isDrawerOpen, setDrawerOpen] = useState(false);
  const closeDrawer = () => setDrawerOpen(false);
  const leave = useSignOut({ onDone: closeDrawer });
  const panel = (onClose?: () => void) => (
    <PortalPanel
      onClose={onClose}
      onSignOut={isSignedIn ? leave.signOut : undefined}
      isSigningOut={leave.isPending}
    />
  );
  return (
    <ShellRoot>
      <Rail isDocked>
        {items.map(({ title, to, icon: Icon }) => (
          <RailLink key={to} label={title} to={to} isCurrent={path === to}>
            <Icon size={iconSize.lg} />
          </RailLink>
        ))}
        <span className="flex-1" />
        <NavigationDrawer
          open={isDrawerOpen}
          onOpenChange={setDrawerOpen}
          title="Zumo"
          description={navigationName}
          trigger={
            <IconButton label={navigationName} side="top" size="md" className="[--icon:20px]">
              <MenuIcon />
            </IconButton>
          }
        >
          {panel(closeDrawer)}
        </NavigationDrawer>
      </Rail>
      <DockedSidebar label={navigationName}>{panel()}</DockedSidebar>
      <PageColumn
        isSettings
        top={
          <>
            {isSignedIn && <ServiceStatusStrip />}
            {!!leave.error && <ErrorNotice variant="banner" error={leave.error} className="m-4 mb-0" />}
            {leave.question}
          </>
        }
      >
        {children}
      </PageColumn>
    </ShellRoot>
  );
}

interface PortalPanelProps {
  readonly onClose: (() => void) | undefined;
  readonly onSignOut: (() => void) | undefined;
  readonly isSigningOut: boolean;
}

function PortalPanel({ onClose, onSignOut, isSigningOut }: PortalPanelProps) {
  const row = listRowVariants({ className: "text-fg-secondary" });
  return (
    <>
      <header className="flex h-14 shrink-0 items-center justify-between ps-4 pe-2">
        <BrandLogoLink to="/settings" />
        {onClose && <CloseButton label="Close navigation" onClick={onClose} />}
      </header>
      <div className="min-h-0 flex-1 overflow-y-auto p-2">
        <SettingsNavigation items={portalNavItems} label={navigationName} />
      </div>
      <footer className="flex flex-col gap-px p-2">
        <a href={iosAppStoreLink} target="_blank" rel="noreferrer" className={row}>
          <PhoneIcon size={iconSize.md} />
          Get the iPhone app
        </a>
        <a href={macDownloadUrl} target="_blank" rel="noreferrer" className={row}>
          <ComputerIcon size={iconSize.md} />
          Get the Mac app
        </a>
        {onSignOut && (
          <button
            type="button"
            disabled={isSigningOut}
            aria-busy={isSigningOut}
            onClick={() => {
              onClose?.();
              onSignOut();
            }}
            className={row}
          >
            <SignOutIcon size={iconSize.md} />
            Sign out
          </button>
        )}
      </footer>
    </>
  );
}
