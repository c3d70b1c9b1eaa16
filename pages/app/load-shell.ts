import { lazyRouteComponent } from "@tanstack/react-router";

// The frames around the pages load apart from the rest, since signing in needs none of their menus and dialogs. Loaded
// ahead, a frame renders without suspending; after a suspension, React would hold the page back for a third of a
// second.
export const PortalShell = lazyRouteComponent(() => import("./shell/portal-shell.tsx"), "PortalShell");
export const WorkShell = lazyRouteComponent(() => import("./shell/work-shell.tsx"), "WorkShell");
