import { lazyRouteComponent } from "@tanstack/react-router";

// Signing in needs neither menus nor dialogs, so the frames load on their own. One that is there already shows at
// once: had it to suspend first, React would hold the page back for a third of a second.
export const PortalShell = lazyRouteComponent(() => import("./shell/portal-shell.tsx"), "PortalShell");
export const WorkShell = lazyRouteComponent(() => import("./shell/work-shell.tsx"), "WorkShell");
