/*
 * Wraps the cloud pages in the site's main area, marks it busy while the router loads, and adds
 * links between the services everywhere but on the overview.
 */
import { Link, Outlet, useLocation, useRouterState } from "@tanstack/react-router";
import { SiteMain } from "../pieces/site-main.tsx";
import { cloudServiceList } from "./cloud-services.ts";

const linkClass =
  "inline-flex min-h-11 shrink-0 items-center text-sm text-fg-secondary transition-colors over:text-fg aria-[current=page]:text-accent-fg";

/** The services, each a link away from the others. */
export function CloudLayout() {
  // Matches "/cloud" and "/cloud/", but not "/cloud/storage". Selecting a boolean spares a render
  // when the path changes and the answer doesn't.
  const isOverview = useLocation({ select: ({ pathname }) => /^\/cloud\/?$/.test(pathname) });
  const isLoading = useRouterState({ select: ({ status }) => status === "pending" });
  // Without exact, the Overview link would count as current on the pages below "/cloud" too.
  return (
    <SiteMain busy={isLoading}>
      {!isOverview && (
        <nav
          aria-label="Zumo Cloud services"
          className="flex gap-6 overflow-x-auto border-b border-line [scrollbar-width:none]"
        >
          <Link to="/cloud" activeOptions={{ exact: true }} className={linkClass}>
            Overview
          </Link>
          {cloudServiceList.map(({ name, to }) => (
            <Link key={to} to={to} className={linkClass}>
              {name}
            </Link>
          ))}
        </nav>
      )}
      <Outlet />
    </SiteMain>
  );
}
