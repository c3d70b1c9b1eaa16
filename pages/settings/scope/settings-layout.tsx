import { Outlet } from "@tanstack/react-router";
import { useRef } from "react";
import { AuthGate } from "~/pages/signin/auth-gate.tsx";
import { useLostFocus } from "~/pages/ui/focus/lost-focus.ts";
import { pageColumnClass } from "~/pages/ui/page-column.ts";

/** Frames every page of the settings. They stay open to somebody who has no organization. */
export function SettingsLayout() {
  return (
    <AuthGate personal>
      <SettingsColumn />
    </AuthGate>
  );
}

function SettingsColumn() {
  const column = useRef<HTMLElement>(null);
  // Whoever has removed a row, or ended what it told of, goes on from the top of the page.
  useLostFocus(column, () => column.current?.querySelector("h1")?.focus({ preventScroll: true }));
  return (
    <main ref={column} className={pageColumnClass}>
      <Outlet />
    </main>
  );
}
