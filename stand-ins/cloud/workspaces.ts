/*
 * Creates an organization and its workspace in the cloud's state, linked by the organization's id,
 * and opens a library repository for the workspace. Unless the caller gives a slug, one is derived
 * from the name and kept apart from those already in the state.
 */
import { randomUUID } from "node:crypto";
import type { Cloud } from "./cloud.ts";
import { openRepository } from "./files/repositories.ts";
import type { OrganizationRecord, WorkspaceRecord } from "./records.ts";

export const featureNames = ["public_api", "connections", "spaces"] as const;

/** Sets up an organization with its first admin and its one workspace. */
export function addOrganization(
  cloud: Cloud,
  personId: string,
  name: string,
  slug = freeSlug(cloud, name),
): { readonly organization: OrganizationRecord; readonly workspace: WorkspaceRecord } {
  const organization: OrganizationRecord = {
    id: randomUUID(),
    name,
    slug,
    imageId: "",
    features: [...featureNames],
    memberLimit: 15,
    commandInternet: "common",
    members: [{ personId, role: "admin", approvalMode: "auto", name: "", imageId: "" }],
    networkGrants: [],
  };
  const workspace: WorkspaceRecord = {
    id: randomUUID(),
    organizationId: organization.id,
    name,
    imageId: "",
    agentName: "Zumo",
    agentAvatar: "zumo",
    agentColor: "",
    excluded: [],
  };
  cloud.state.organizations.push(organization);
  cloud.state.workspaces.push(workspace);
  openRepository(cloud, workspace.id, "library");
  return { organization, workspace };
}

/**
 * NFKD splits an accented letter into letter and mark, and the marks must go before other
 * characters become hyphens: "Café Zoë" gives "cafe-zoe". Names with fewer than three usable
 * characters get a prefix, so "AB" gives "studio-ab" and "!!" gives "studio-new". If "cafe-zoe" is
 * taken, "cafe-zoe-2" is tried next, then 3 and so on.
 */
function freeSlug(cloud: Cloud, name: string): string {
  const plain = name
    .normalize("NFKD")
    .toLowerCase()
    .replace(/\p{M}/gu, "")
    .replace(/[^a-z0-9]+/g, "-")
    .replace(/^-|-$/g, "")
    .slice(0, 40);
  const base = plain.length < 3 ? `studio-${plain || "new"}` : plain;
  const taken = new Set(cloud.state.organizations.map((one) => one.slug));
  let slug = base;
  for (let number = 2; taken.has(slug); number += 1) slug = `${base}-${number}`;
  return slug;
}
