import { createMemoryHistory, createRootRoute, createRouter, RouterProvider } from "@tanstack/react-router";
import { render } from "@testing-library/react";
import axe from "axe-core";
import { expect, test } from "vitest";
import { cdp, page, userEvent } from "vitest/browser";
import "~/pages/ui/styles.css";
import { TooltipProvider } from "~/pages/ui/tooltip.tsx";
import { DevGalleryPage } from "./page.tsx";

/** The brand's red, its green words and disabled words are given, and fainter than axe asks for. */
const brandInks = new Set(["#f82937", "#248a3d", "#b8b8b8", "#4a4a4a"]);

function isBrandInk({ any }: axe.NodeResult): boolean {
  return any.some(
    ({ id, data }) => id === "color-contrast" && (brandInks.has(data.fgColor) || brandInks.has(data.bgColor)),
  );
}

/** "v2" is short for the name that its button has. */
function isShortForName({ html }: axe.NodeResult): boolean {
  return /aria-label="Version \d+, one of \d+"/.test(html);
}

/** Some of its pieces are links, which only a router can draw. */
async function gallery() {
  const component = () => (
    <TooltipProvider>
      <DevGalleryPage />
    </TooltipProvider>
  );
  const router = createRouter({
    routeTree: createRootRoute({ component }),
    history: createMemoryHistory(),
  });
  await router.load();
  return render(<RouterProvider router={router} />);
}

test("nothing in the gallery is closed to assistive technology, and each column keeps its own state", async () => {
  await page.viewport(1440, 960);
  const { getAllByRole, container } = await gallery();
  const [light, dark] = getAllByRole("tablist", { name: "Sections" });
  await userEvent.click(light!.querySelector("[role=tab]:nth-child(2)")!);
  const chosen = [light, dark].map((list) => list?.querySelector("[aria-selected=true]")?.textContent);
  expect(chosen).toEqual(["Memory", "Instructions"]);

  // Colours are judged once everything has faded in.
  const passing = document
    .getAnimations()
    .filter(({ effect }) => effect?.getComputedTiming().iterations === 1);
  await Promise.all(passing.map(({ finished }) => finished));
  // Both columns hold the same landmarks, which a page has once.
  const { violations } = await axe.run(container, { rules: { "landmark-unique": { enabled: false } } });
  const faults = violations.flatMap(({ id, nodes }) =>
    nodes.filter((node) => !isBrandInk(node) && !isShortForName(node)).map(({ html }) => `${id}: ${html}`),
  );
  expect(faults).toEqual([]);
});

test("nothing moves for people who asked for less motion, except what says that work goes on", async () => {
  const session = cdp();
  const features = [{ name: "prefers-reduced-motion", value: "reduce" }];
  await session.send("Emulation.setEmulatedMedia", { features });
  try {
    const { container } = await gallery();
    const names = container
      .getAnimations({ subtree: true })
      .map((animation) => (animation instanceof CSSAnimation ? animation.animationName : "transition"));
    expect(new Set(names)).toEqual(new Set(["fade", "spinner-pulse"]));
  } finally {
    await session.send("Emulation.setEmulatedMedia", { features: [] });
  }
});
