import { createMemoryHistory } from "@tanstack/react-router";
import { expect, test, vi } from "vitest";
import { createAppRouter } from "./router.ts";

vi.mock("~/pages/platform/surface.ts", async (load) => ({
  ...(await load<typeof import("~/pages/platform/surface.ts")>()),
  isPortalSurface: () => true,
}));

test.each([
  ["/", "/settings"],
  ["/sessions/1", "/settings"],
  ["/settings/account", "/settings/account"],
  ["/pricing", "/pricing"],
])("in the portal, %s leads to %s", async (address, path) => {
  const router = createAppRouter(createMemoryHistory({ initialEntries: [address] }));
  await router.load();
  expect(router.state.location.pathname).toBe(path);
});
