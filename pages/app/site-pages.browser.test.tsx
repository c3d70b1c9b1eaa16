/*
 * Opens each marketing page that has a fixed address, and one blog post, with the optional parts
 * of the site switched on, and checks that the page and its in-page links hold together.
 */
import { createMemoryHistory, RouterProvider } from "@tanstack/react-router";
import { render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { createAppRouter } from "./router.ts";

// The whole site, of which most builds have only a part.
vi.mock("~/pages/site/flags.ts", () => ({
  siteFlags: { products: true, madeForYou: true, research: true, downloads: true, staffBuilds: false },
}));

const routes = Object.values(createAppRouter(createMemoryHistory()).routesByPath);
/**
 * Addresses with a parameter can't be opened as they stand. A closing slash is dropped, so
 * "/docs/" becomes "/docs", but "/" stays, as the pattern needs a character before the slash.
 */
const pages = routes
  .filter(({ id, fullPath }) => id.startsWith("/_marketing/") && !fullPath.includes("$"))
  .map(({ fullPath }) => fullPath.replace(/(.)\/$/, "$1"));

test.each([...new Set(pages), "/blog/meet-your-new-creative-team"])(
  "%s shows its page, and every link within it has its place",
  async (path) => {
    const router = createAppRouter(createMemoryHistory({ initialEntries: [path] }));
    render(<RouterProvider router={router} />);
    await screen.findByRole("heading", { level: 1 });
    expect(document.querySelectorAll("main#main-content")).toHaveLength(1);

    const anchors = [...document.querySelectorAll("a[href^='#']")].map((link) => link.getAttribute("href")!);
    // A bare "#" counts as dead too, as no element is found for an empty id.
    const dead = anchors.filter((anchor) => !document.getElementById(anchor.slice(1)));
    expect(dead).toEqual([]);
  },
);
