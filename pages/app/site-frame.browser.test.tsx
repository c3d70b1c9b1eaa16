/*
 * Drives the app's router in a browser over an in-memory history, and reads the frame round the
 * pages by role and text: the navigation, the narrow window's sheet, the footer and the
 * documentation's lists. The tests open pages through one helper that waits for the main heading,
 * so lazily loaded pages have arrived before anything is checked. The window's size and the chosen
 * theme outlive a render, so they are reset round each test.
 */
import { createMemoryHistory, RouterProvider } from "@tanstack/react-router";
import { cleanup, render, screen, within } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { afterEach, beforeEach, expect, test } from "vitest";
import { page } from "vitest/browser";
import { createAppRouter } from "./router.ts";

// One test narrows the window, and the size would carry over to the next.
beforeEach(() => page.viewport(1280, 800));
afterEach(() => {
  cleanup();
  // Unmounting touches neither the storage nor the root element, so a chosen theme would otherwise
  // decide which button the next test finds.
  localStorage.clear();
  delete document.documentElement.dataset["theme"];
});

/**
 * Each call makes a router of its own. A test that opens a second page has to clean up first, or
 * two level-one headings match and the search fails.
 */
async function open(path: string) {
  render(<RouterProvider router={createAppRouter(createMemoryHistory({ initialEntries: [path] }))} />);
  return screen.findByRole("heading", { level: 1 });
}

const namesOf = (links: readonly HTMLElement[]) => links.map(({ textContent }) => textContent);

test("a part of the site that the build lacks is not found, and nothing leads to it", async () => {
  expect((await open("/research")).textContent).toBe("A little off canvas.");
  const navigation = screen.getByRole("navigation", { name: "Primary navigation" });
  expect(namesOf(within(navigation).getAllByRole("link"))).toEqual(["Pricing", "Enterprise"]);

  cleanup();
  await open("/blog/never-written");
  // A single match is required here, so this also shows that the page has no second heading, such
  // as those of the footer.
  expect(screen.getByRole("heading").textContent).toBe("A little off canvas.");

  cleanup();
  await open("/team");
  const headings = within(screen.getByRole("contentinfo")).getAllByRole("heading");
  expect(namesOf(headings)).toEqual(["Company", "Resources", "Legal", "Connect"]);
});

test("in a narrow window, a sheet holds the navigation and goes once a page is chosen", async () => {
  await page.viewport(390, 800);
  await open("/team");
  const person = userEvent.setup();
  await person.click(screen.getByRole("button", { name: "Explore Zumo" }));
  const sheet = await screen.findByRole("dialog", { name: "Explore Zumo" });
  await person.click(within(sheet).getByRole("link", { name: /Pricing/ }));
  await screen.findByRole("heading", { level: 1, name: "Pricing" });
  // The sheet may outlast the arrival of the new page for a moment, so its absence is polled for.
  await expect.poll(() => screen.queryByRole("dialog")).toBeNull();
});

test("the footer's button chooses the other colours, whatever the system has", async () => {
  await open("/team");
  const person = userEvent.setup();
  await person.click(screen.getByRole("button", { name: "Switch to dark mode" }));
  expect(localStorage.getItem("zumo.theme")).toBe("dark");
  await person.click(await screen.findByRole("button", { name: "Switch to light mode" }));
  expect(document.documentElement.dataset["theme"]).toBe("light");
});

test("the documentation names the page one is on, its neighbours and its sections", async () => {
  await open("/docs/");
  const list = screen.getByRole("navigation", { name: "Documentation" });
  // Looked up anew at each call, within a list that was found once. The reading after the click
  // therefore also needs the list to stay mounted from page to page.
  const current = () => within(list).getByRole("link", { current: "page" }).textContent;
  expect(current()).toBe("Introduction");
  const neighbours = screen.getByRole("navigation", { name: "Documentation pages" });
  // The label and the title are joined without a space in the text content. The first page has no
  // previous neighbour, so there is one link, which the click below relies on.
  expect(namesOf(within(neighbours).getAllByRole("link"))).toEqual(["NextSign in"]);
  expect(screen.queryByRole("navigation", { name: "Primary navigation" })).toBeNull();

  await userEvent.setup().click(within(neighbours).getByRole("link"));
  await screen.findByRole("heading", { level: 1, name: "Sign in" });
  expect(current()).toBe("Sign in");
  expect(document.title).toBe("Sign in | Zumo Docs");
  expect(namesOf(within(neighbours).getAllByRole("link"))).toEqual([
    "PreviousIntroduction",
    "NextYour organization",
  ]);
});
