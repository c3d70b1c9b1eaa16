/*
 * Checks when a person is led on without choosing an organization. Each row lays its own values
 * over a plain arrival and names what should come out: a workspace's id, "link", or undefined when
 * there is no such entry.
 */
import { create } from "@bufbuild/protobuf";
import { expect, test } from "vitest";
import { ListOrganizationsResponseSchema } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { WorkspaceSchema } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { entryWithoutChoice } from "./entry-without-choice.ts";

const one = { organizations: [{ id: "tidewater" }] };
const invited = { invitations: [{ id: "invitation" }] };
/**
 * The other organization's workspace comes first, so "studio" can only be found by its
 * `organizationId`, not by its place.
 */
const workspaces = [
  create(WorkspaceSchema, { id: "press", organizationId: "harbor" }),
  create(WorkspaceSchema, { id: "studio", organizationId: "tidewater" }),
];

// Rows that combine two conditions pin the order of the checks: an invitation outweighs an app to
// connect, and that app outweighs news.
test.each([
  ["a single organization opens", one, {}, "studio"],
  ["its person came to choose", one, { isChoosing: true }, undefined],
  ["there is news to read", one, { hasNews: true }, undefined],
  ["nobody gave access to its workspace yet", one, { workspaces: [] }, undefined],
  ["an invitation waits", { ...one, ...invited }, {}, undefined],
  ["there are two", { organizations: [{ id: "tidewater" }, { id: "harbor" }] }, {}, undefined],
  ["there is none", {}, {}, undefined],
  ["another app waits to be connected", one, { isConnecting: true, hasNews: true }, "link"],
  ["an invitation waits, and another app", { ...one, ...invited }, { isConnecting: true }, undefined],
])("%s", (_, listed, arrival, expected) => {
  const entry = entryWithoutChoice({
    listed: create(ListOrganizationsResponseSchema, listed),
    workspaces,
    isChoosing: false,
    isConnecting: false,
    hasNews: false,
    ...arrival,
  });
  // A workspace is reduced to its id, so one comparison serves all three kinds of result.
  expect(entry === "link" ? entry : entry?.id).toBe(expected);
});
