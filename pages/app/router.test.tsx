/*
 * Runs the app's route tree on in-memory addresses and checks where each ends up: the route
 * matched, the path after redirects, the search values kept, and the title and canonical link.
 * Every test goes through one helper that makes a new router for its address, so none starts from
 * another's location. The expectations are those outside the portal, where the home address stays
 * the home page.
 */
import { createMemoryHistory, isNotFound } from "@tanstack/react-router";
import { expect, test } from "vitest";
import { siteOrigin } from "~/packages/agreed/site-origin.ts";
import { createAppRouter } from "./router.ts";

/**
 * Upper-case on purpose of the checks below: the task pattern ignores case and accepts it, while
 * the pattern for a skill's place allows lower-case only and refuses it.
 */
const uuid = "0B6F2A4E-8D7C-4C1B-9A55-3F2E1D0C9B8A";

async function open(address: string) {
  // The address has to be in the history before loading, and redirects are followed within load,
  // so the state read afterwards is the final one.
  const router = createAppRouter(createMemoryHistory({ initialEntries: [address] }));
  await router.load();
  const { matches, location } = router.state;
  const last = matches.at(-1)!;
  // The root matches even an unknown address, so one match alone means nothing was found. An
  // address can also fit a pattern and still be refused by its route, which shows only as an error
  // on a match.
  const isFound = matches.length > 1 && !matches.some(({ error }) => isNotFound(error));
  return {
    path: location.pathname,
    route: isFound ? last.routeId : undefined,
    // What the route itself made of the address; `search` also carries what it doesn't know.
    search: last._strictSearch,
    head: { meta: last.meta, links: last.links },
  };
}

// The right-hand side is a route's id, not its path: index routes end in a slash, parameters keep
// their names, and public pages carry the “_marketing” of their frame, which never shows in the
// address.
test.each([
  ["/", "/"],
  ["/computers", "/computers"],
  ["/invite?code=a", "/invite"],
  ["/login", "/login"],
  ["/onboarding", "/onboarding"],
  ["/open", "/open"],
  ["/workspaces", "/workspaces"],
  ["/billing/done", "/billing/done"],
  ["/connections/finish", "/connections/finish"],
  ["/oauth/authorize", "/oauth/authorize"],
  ["/sessions", "/sessions/"],
  ["/sessions/1", "/sessions/$sessionId"],
  ["/settings/account", "/settings/account"],
  ["/settings/organization", "/settings/organization/"],
  ["/settings/organization/api-keys", "/settings/organization/api-keys"],
  ["/settings/organization/billing", "/settings/organization/billing"],
  ["/settings/organization/connections", "/settings/organization/connections"],
  ["/settings/organization/people", "/settings/organization/people"],
  ["/settings/organization/provider-keys", "/settings/organization/provider-keys"],
  ["/settings/organization/usage", "/settings/organization/usage"],
  ["/settings/workspaces/1/skills", "/settings/workspaces/$workspaceId/skills"],
  ["/pricing", "/_marketing/pricing"],
  ["/docs", "/_marketing/docs/"],
  ["/docs/sign-in", "/_marketing/docs/sign-in"],
  ["/blog", "/_marketing/blog/"],
  ["/blog/meet-your-new-creative-team", "/_marketing/blog/$slug"],
])("%s is the route %s", async (address, route) => {
  expect((await open(address)).route).toBe(route);
});

test.each([
  ["/desktop", "/"],
  ["/settings", "/settings/account"],
  ["/settings/billing", "/settings/organization/billing"],
  ["/settings/usage", "/settings/organization/usage"],
  ["/settings/organization/profile", "/settings/account"],
])("%s leads to %s", async (address, path) => {
  expect((await open(address)).path).toBe(path);
});

// “/blog/nothing” fits the pattern of a post's address, so it is the error on its match that gives
// it away, not the number of matches.
test.each([
  "/nowhere",
  "/blog/nothing",
  ...["/api", "/cloud", "/cloud/storage", "/mcp", "/zumo", "/research"],
  ...["agencies", "brands", "creators", "developers", "marketers", "studios"].map((who) => `/for/${who}`),
])("%s is not found in this build", async (address) => {
  expect((await open(address)).route).toBeUndefined();
});

// A value that fails its check stays as a key holding undefined, while an unknown key such as
// “foo” is gone; toStrictEqual tells the two apart. Of the fifteen files, the second “a” is
// dropped as a duplicate and the last twelve of the remaining fourteen are kept, “c” to “n”.
// Changing the uuid's “4” to “9” makes its version digit invalid.
test.each([
  ["/login?error=expired&foo=1", { error: undefined }],
  ["/login?error=google&email=a%40b.c", { error: "google", email: "a@b.c" }],
  [`/?task=${uuid}`, { task: uuid }],
  [`/?task=${uuid.replace("-4C1B", "-9C1B")}`, { task: undefined }],
  [
    `/?files=${encodeURIComponent(JSON.stringify("abcdefghijklmna".split("")))}&side=shut`,
    { files: "cdefghijklmn".split(""), side: undefined },
  ],
  [
    `/?browse=${encodeURIComponent('{"folder":"1","view":{"layout":"list","sort":"name","kind":"x"}}')}`,
    { browse: { folder: "1", view: { layout: "list" } } },
  ],
  ["/settings/workspaces/1/skills?skill=.hidden&place=zumo", { skill: undefined, place: "zumo" }],
  [`/settings/workspaces/1/skills?place=${uuid}`, { place: undefined }],
])("%s keeps only what its route knows", async (address, search) => {
  expect((await open(address)).search).toStrictEqual(search);
});

test.each([
  ["/pricing", "Pricing | Zumo"],
  ["/docs", "Introduction | Zumo Docs"],
  ["/docs/sign-in", "Sign in | Zumo Docs"],
  ["/blog/meet-your-new-creative-team", "Meet your new creative team | Zumo"],
])("%s is headed “%s”, with its own address", async (address, title) => {
  // Both come from the deepest match alone, so a title set only by the root or a frame would not
  // pass.
  const { meta, links } = (await open(address)).head;
  expect(meta).toContainEqual({ title });
  expect(links).toContainEqual({ rel: "canonical", href: `${siteOrigin}${address}` });
});
