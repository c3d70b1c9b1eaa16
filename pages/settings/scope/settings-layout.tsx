import { Outlet } from "@tanstack/react-router";
import { AuthGate } from "~/pages/signin/auth-gate.tsx";
import { pageColumnClass } from "~/pages/ui/page-column.ts";

/** Frames every page of the settings. They stay open to somebody who has no organization. */
export function SettingsLayout() {
  return (
    <AuthGate personal>
      <main className={pageColumnClass}>
        <Outlet />
      </main>
    </AuthGate>
  );
}
