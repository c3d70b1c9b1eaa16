/*
 * Takes in feedback, stores pictures and removes accounts, working straight on the cloud's shared
 * state. Each method starts from signedIn, whose person record is then read or changed in place,
 * and refuses bad input before it edits anything. cloud.changed() comes after the edits, so a new
 * branch that edits state has to reach it too.
 */
import { randomUUID } from "node:crypto";
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { Code, type ServiceImpl } from "@connectrpc/connect";
import { ImageTarget, type UserService } from "~/packages/api/gen/zumo/user/v1/user_pb.ts";
import { adminOf, memberOf, signedIn } from "../caller.ts";
import type { Cloud } from "../cloud.ts";
import { imageType } from "../files/media-types.ts";
import { refusal } from "../refusal.ts";
import { leaveSpaces } from "../spaces.ts";
import { removeOrganization } from "./organizations.ts";

/**
 * 8 MiB, or 8,388,608 bytes; a picture of exactly that size still passes.
 */
const imageLimit = 8 * 1024 * 1024;

type UserMethods = Pick<ServiceImpl<typeof UserService>, "submitFeedback" | "uploadImage" | "deleteUser">;

export function userMethods(cloud: Cloud): UserMethods {
  const { state } = cloud;
  return {
    submitFeedback({ text, sessionId, diagnostics, requestId }, context) {
      const { person } = signedIn(cloud, context);
      if (text.trim() === "") throw refusal(Code.InvalidArgument, "Write what you want to tell us.");
      // A request id seen before gets the same empty answer, so a resend doesn't store the
      // feedback twice.
      if (state.feedback.some((one) => one.requestId === requestId)) return {};
      state.feedback.push({ requestId, personId: person.id, text, sessionId, diagnostics });
      cloud.changed();
      return {};
    },

    uploadImage({ target, organizationId, data }, context) {
      const { person } = signedIn(cloud, context);
      const type = imageType(data);
      if (!type || data.length > imageLimit)
        throw refusal(Code.InvalidArgument, "This picture can’t be used. Choose a PNG, JPEG or WebP file.");
      const imageId = randomUUID();
      // Writing waits until the target is settled. In the assignments below JavaScript works out
      // the left side first, so a refusal from memberOf or adminOf comes before a file is written.
      const keep = () => {
        mkdirSync(join(cloud.folder, "images"), { recursive: true });
        writeFileSync(join(cloud.folder, "images", imageId), data);
        return imageId;
      };
      switch (target) {
        case ImageTarget.ACCOUNT:
          person.imageId = keep();
          break;
        case ImageTarget.ORGANIZATION_PROFILE:
          memberOf(cloud, context, organizationId).member.imageId = keep();
          break;
        case ImageTarget.ORGANIZATION:
          adminOf(cloud, context, organizationId).organization.imageId = keep();
          break;
        case ImageTarget.WORKSPACE:
          adminOf(cloud, context, organizationId);
          // The workspaces share one imageId; calling keep() again just rewrites the same bytes to
          // the same file.
          for (const workspace of state.workspaces)
            if (workspace.organizationId === organizationId) workspace.imageId = keep();
          break;
        case ImageTarget.UNSPECIFIED:
        default:
          throw refusal(Code.InvalidArgument, "Say what this picture is for.");
      }
      cloud.changed();
      return {};
    },

    deleteUser({ confirmationEmail, organizationIds }, context) {
      const { person } = signedIn(cloud, context);
      // Only the typed address is trimmed and lowercased, so the stored email has to be in lower
      // case already.
      if (confirmationEmail.trim().toLowerCase() !== person.email)
        throw refusal(Code.InvalidArgument, "Type the address you sign in with.");
      const own = state.organizations.filter((one) =>
        one.members.some((member) => member.personId === person.id),
      );
      // Checks every organization before the next loop changes any, so a refusal at the second
      // doesn't leave the first already removed. One that stays needs another admin: if A is its
      // admin and B a plain member, A can't go until B is made admin or the organization is named
      // in organizationIds.
      for (const organization of own) {
        const others = organization.members.filter((member) => member.personId !== person.id);
        const isDeleted = organizationIds.includes(organization.id);
        if (isDeleted) adminOf(cloud, context, organization.id);
        else if (!others.some((member) => member.role === "admin"))
          throw refusal(
            Code.FailedPrecondition,
            `Make somebody else an admin of ${organization.name} first, or delete it too.`,
          );
      }
      for (const organization of own)
        if (organizationIds.includes(organization.id)) removeOrganization(cloud, organization);
        else {
          organization.members = organization.members.filter((member) => member.personId !== person.id);
          leaveSpaces(cloud, organization.id, person.id);
        }
      state.people = state.people.filter((one) => one !== person);
      state.signIns = state.signIns.filter((one) => one.personId !== person.id);
      state.notifications = state.notifications.filter((one) => one.personId !== person.id);
      cloud.changed("members", "sign-ins");
      return {};
    },
  };
}
