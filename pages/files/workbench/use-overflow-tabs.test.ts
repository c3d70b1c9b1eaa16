import { expect, test } from "vitest";
import { fittingTabs } from "./use-overflow-tabs.ts";

test.each([
  { what: "all, when the last gap is all that has no room", room: 298, active: 0, fits: [0, 1, 2] },
  { what: "only those beside the menu of the others", room: 290, active: 0, fits: [0, 1] },
  { what: "the active tab in place of the ones before it", room: 290, active: 2, fits: [0, 2] },
  { what: "the active tab alone when nothing fits", room: 60, active: 1, fits: [1] },
  { what: "the first ones when no tab is active", room: 150, active: -1, fits: [0] },
])("shows $what", ({ room, active, fits }) => {
  const shown = fittingTabs({ widths: [98, 98, 98], gap: 2, room, menuWidth: 32, active });
  expect([...shown]).toEqual(fits);
});
