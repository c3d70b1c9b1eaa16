/*
 * Translates between the service's role enum and the two names and labels that the role select
 * works with.
 */
import { OrganizationRole } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";

export type RoleName = "member" | "admin";

export const memberRoleOptions: readonly { readonly value: RoleName; readonly label: string }[] = [
  { value: "member", label: "Member" },
  { value: "admin", label: "Admin" },
];

export const roleOf: Readonly<Record<RoleName, OrganizationRole>> = {
  member: OrganizationRole.MEMBER,
  admin: OrganizationRole.ADMIN,
};

/**
 * Any value other than ADMIN reads as "member", so the select has a valid choice for an
 * unspecified role too.
 */
export function roleName(role: OrganizationRole): RoleName {
  return role === OrganizationRole.ADMIN ? "admin" : "member";
}

export function roleLabel(role: OrganizationRole): string {
  return role === OrganizationRole.ADMIN ? "Admin" : "Member";
}
