/*
 * Lets people list, create, enter, change and delete organizations, switch features and keep a
 * profile in each. The methods start with a helper such as memberOf or adminOf, which refuses the
 * wrong caller and returns the records that are then changed in place; cloud.changed follows a
 * change. Creating and selecting also move the caller's sign-in. Settings are stored by name and
 * sent as enum values, with the tables below translating in both directions.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { Code, type ServiceImpl } from "@connectrpc/connect";
import { longestHandle, longestName } from "~/packages/agreed/limits.ts";
import {
  ApprovalMode,
  CommandInternet,
  type OrganizationSchema,
  type OrganizationService,
} from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { adminOf, leavePlace, memberOf, signedIn, signedInOrKey, workspacesOf } from "../caller.ts";
import type { Cloud } from "../cloud.ts";
import { firstLetters } from "../first-letters.ts";
import type { MemberRecord, OrganizationRecord, PersonRecord } from "../records.ts";
import { refusal } from "../refusal.ts";
import { addOrganization, featureNames } from "../workspaces.ts";
import { organizationRoles } from "./members.ts";

/** Hosts that commands reach with the common setting. */
const commonHosts = [
  "api.cadence.example",
  "api.lumenworks.example",
  "api.stagecraft.example",
  "crates.io",
  "download.blender.org",
  "files.pythonhosted.org",
  "fonts.googleapis.com",
  "fonts.gstatic.com",
  "ghcr.io",
  "github.com",
  "huggingface.co",
  "objects.githubusercontent.com",
  "proxy.golang.org",
  "pypi.org",
  "registry.npmjs.org",
  "static.crates.io",
];

/**
 * Read forwards for answers and backwards by nameIn for requests, so no enum value may appear
 * under two names.
 */
const approvalModes = {
  auto: ApprovalMode.AUTO,
  manual: ApprovalMode.MANUAL,
  allow_all: ApprovalMode.ALLOW_ALL,
} as const;

const commandInternets = {
  off: CommandInternet.OFF,
  common: CommandInternet.COMMON,
  full: CommandInternet.FULL,
} as const;

type OrganizationMethods = Pick<
  ServiceImpl<typeof OrganizationService>,
  | "listOrganizations"
  | "createOrganization"
  | "selectOrganization"
  | "updateOrganization"
  | "deleteOrganization"
  | "updateProfile"
  | "listFeatures"
  | "setFeature"
>;

export function organizationMethods(cloud: Cloud): OrganizationMethods {
  const { state } = cloud;
  return {
    listOrganizations(_, context) {
      // When keyFor is set, the answer is limited to that one organization and holds no
      // invitations.
      const { person, keyFor } = signedInOrKey(cloud, context);
      return {
        organizations: state.organizations.flatMap((organization) => {
          // Without keyFor the id is compared with itself, so no organization is skipped here.
          if ((keyFor ?? organization.id) !== organization.id) return [];
          const member = organization.members.find((one) => one.personId === person.id);
          return member ? [organizationMessage(organization, member, person)] : [];
        }),
        invitations: state.invitations
          .filter((one) => !keyFor && one.email === person.email && one.expiresAt > cloud.now())
          .map((invitation) => ({
            id: invitation.id,
            organizationId: invitation.organizationId,
            organizationName: state.organizations.find((one) => one.id === invitation.organizationId)?.name,
            inviter: state.people.find((one) => one.id === invitation.inviterId)?.name,
            role: organizationRoles[invitation.role],
            spaces: invitation.spaces,
            expiresAt: timestampFromMs(invitation.expiresAt),
          })),
      };
    },

    createOrganization({ name: typed, slug }, context) {
      const { person, signIn } = signedIn(cloud, context);
      // Name and handle are both checked before anything is added, so a refusal leaves no
      // half-made organization.
      const name = nameOf(typed);
      checkSlug(cloud, slug);
      const { organization, workspace } = addOrganization(cloud, person.id, name, slug);
      // The page that asked goes on to the home screen, which shows the active workspace.
      signIn.organizationId = organization.id;
      signIn.workspaceId = workspace.id;
      cloud.changed();
      // Counts on addOrganization putting the creator first among the members.
      return { organization: organizationMessage(organization, organization.members[0]!, person) };
    },

    selectOrganization({ organizationId }, context) {
      const { person, signIn } = memberOf(cloud, context, organizationId);
      signIn.organizationId = organizationId;
      // If the person has no workspace in this organization, the old choice is cleared, so the
      // sign-in never points into a different organization.
      signIn.workspaceId =
        workspacesOf(cloud, person.id).find((one) => one.organizationId === organizationId)?.id ?? "";
      cloud.changed();
      return {};
    },

    updateOrganization(request, context) {
      const { organization } = adminOf(cloud, context, request.organizationId);
      // An empty name counts as not given and keeps the present one. A name of spaces only gets
      // past this fallback and is refused by nameOf.
      const name = nameOf(request.name || organization.name);
      // The unchanged handle must skip the check, which would find this very organization and call
      // it taken. Both checks come before the first assignment, so a refused request changes
      // nothing.
      if (request.slug !== undefined && request.slug !== organization.slug) checkSlug(cloud, request.slug);
      organization.name = name;
      organization.slug = request.slug ?? organization.slug;
      if (request.removeImage) organization.imageId = "";
      // A missing value, or one that the table doesn't list, keeps the present setting.
      organization.commandInternet =
        nameIn(commandInternets, request.commandInternet) ?? organization.commandInternet;
      cloud.changed();
      return {};
    },

    deleteOrganization({ organizationId, confirmationSlug }, context) {
      const { organization } = adminOf(cloud, context, organizationId);
      if (confirmationSlug !== organization.slug)
        throw refusal(Code.InvalidArgument, "Type the organization’s handle exactly as it is shown.");
      removeOrganization(cloud, organization);
      return {};
    },

    updateProfile(request, context) {
      const { member } = memberOf(cloud, context, request.organizationId);
      // Unlike an organization's name, this one is cut to length and not refused. It may be empty,
      // and organizationMessage then shows the person's own name.
      if (request.name !== undefined) member.name = firstLetters(request.name.trim(), longestName);
      if (request.removeImage) member.imageId = "";
      member.approvalMode = nameIn(approvalModes, request.approvalMode) ?? member.approvalMode;
      cloud.changed();
      return {};
    },

    listFeatures({ organizationId }, context) {
      const { organization } = adminOf(cloud, context, organizationId);
      // Goes through featureNames and not the stored list, so features that are switched off are
      // listed as well.
      return {
        features: featureNames.map((name) => ({ name, enabled: organization.features.includes(name) })),
      };
    },

    setFeature({ organizationId, feature, enabled }, context) {
      const { organization } = adminOf(cloud, context, organizationId);
      if (!featureNames.some((name) => name === feature))
        throw refusal(Code.NotFound, "This feature no longer exists.");
      // Taking the name out first keeps it in the list at most once, however often it is enabled.
      organization.features = organization.features.filter((name) => name !== feature);
      if (enabled) organization.features.push(feature);
      cloud.changed();
      return {};
    },
  };
}

/**
 * Takes the organization away together with its workspaces and invitations. The organization is
 * matched by identity, so pass the record held in the state and not a copy. Whether the caller may
 * do this has to be settled before, as deleteOrganization does through adminOf.
 */
export function removeOrganization(cloud: Cloud, organization: OrganizationRecord): void {
  const { state } = cloud;
  state.organizations = state.organizations.filter((one) => one !== organization);
  state.workspaces = state.workspaces.filter((one) => one.organizationId !== organization.id);
  state.invitations = state.invitations.filter((one) => one.organizationId !== organization.id);
  leavePlace(cloud, organization.id);
  cloud.changed();
}

/**
 * Describes the organization as one member sees it: role, approval mode and profile are that
 * member's. A name or picture not set for this organization falls back to the person's own, and
 * customImage tells the two cases apart for the picture.
 */
function organizationMessage(
  organization: OrganizationRecord,
  member: MemberRecord,
  person: PersonRecord,
): MessageInitShape<typeof OrganizationSchema> {
  const has = (feature: (typeof featureNames)[number]) => organization.features.includes(feature);
  return {
    id: organization.id,
    name: organization.name,
    slug: organization.slug,
    imageId: organization.imageId,
    role: organizationRoles[member.role],
    publicApi: has("public_api"),
    connections: has("connections"),
    spaces: has("spaces"),
    commandInternet: commandInternets[organization.commandInternet],
    commonHosts,
    approvalMode: approvalModes[member.approvalMode],
    profile: {
      name: member.name || person.name,
      imageId: member.imageId || person.imageId,
      customImage: member.imageId !== "",
    },
    onlyMember: organization.members.length === 1,
  };
}

function nameOf(typed: string): string {
  // The length is measured after trimming, so outer spaces neither count nor get stored.
  const name = typed.trim();
  if (name === "" || name.length > longestName)
    throw refusal(Code.InvalidArgument, `Give the organization a name of up to ${longestName} characters.`);
  return name;
}

function checkSlug(cloud: Cloud, slug: string): void {
  // The pattern sets the minimum of three characters, the second test the maximum. "a-b" passes,
  // while "ab" and "Tidewater" don't; nothing is trimmed or lower-cased for the caller.
  if (!/^[a-z0-9-]{3,}$/.test(slug) || slug.length > longestHandle)
    throw refusal(
      Code.InvalidArgument,
      `A handle has 3 to ${longestHandle} lower-case letters, digits and hyphens.`,
    );
  if (cloud.state.organizations.some((one) => one.slug === slug))
    throw refusal(Code.AlreadyExists, "This handle is taken. Choose another one.");
}

/** The name that a table gives an enum's value. */
function nameIn<Name extends string>(
  table: Readonly<Record<Name, number>>,
  value: number | undefined,
): Name | undefined {
  // ApprovalMode.MANUAL gives "manual". An undefined or unlisted value matches no entry and gives
  // undefined, which callers replace with the present setting.
  return (Object.keys(table) as Name[]).find((name) => table[name] === value);
}
