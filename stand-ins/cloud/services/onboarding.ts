/*
 * Takes a newcomer from signing in to a workspace whose bot is set up. Starting and completing
 * both go through ownWorkspaceId, which finds a workspace or creates one, so they agree on the
 * place, and completing works even without a start. The interview is open as long as
 * needsOnboarding or needsIntroduction is set, and completing clears both flags.
 */
import { Code, type ServiceImpl } from "@connectrpc/connect";
import { longestName } from "~/packages/agreed/limits.ts";
import type { UserService } from "~/packages/api/gen/zumo/user/v1/user_pb.ts";
import { sampleLooks, samplePersonalities } from "~/packages/samples/looks.ts";
import { type Caller, signedIn, workspacesOf } from "../caller.ts";
import type { Cloud } from "../cloud.ts";
import { firstLetters } from "../first-letters.ts";
import { interviewTurn } from "../interview.ts";
import { refusal } from "../refusal.ts";
import { welcome } from "../welcome.ts";
import { addOrganization } from "../workspaces.ts";

type OnboardingMethods = Pick<
  ServiceImpl<typeof UserService>,
  | "startOnboarding"
  | "readOnboardingSite"
  | "interviewTurn"
  | "completeOnboarding"
  | "listLooks"
  | "listPersonalities"
>;

const siteMs = 450;

/** Setting up a newcomer: their studio, their bot, and the bot's interview. */
export function onboardingMethods(cloud: Cloud): OnboardingMethods {
  return {
    startOnboarding: (_, context) => ({ workspaceId: ownWorkspaceId(cloud, signedIn(cloud, context)) }),

    async readOnboardingSite(_, context) {
      signedIn(cloud, context);
      await cloud.pause(siteMs, context.signal);
      return {};
    },

    async *interviewTurn(request, context) {
      const caller = signedIn(cloud, context);
      if (!caller.person.needsOnboarding && !caller.person.needsIntroduction)
        throw refusal(Code.FailedPrecondition, "Your bot is set up already.");
      for await (const event of interviewTurn(cloud, caller, request, context.signal)) yield { event };
    },

    completeOnboarding(request, context) {
      const caller = signedIn(cloud, context);
      const { person } = caller;
      const workspaceId = ownWorkspaceId(cloud, caller);
      const workspace = cloud.state.workspaces.find((one) => one.id === workspaceId)!;
      // A missing or blank name keeps the one already known. Trimming comes before cutting, so
      // outer spaces don't use up the length.
      person.name = firstLetters(request.userName?.trim() ?? "", longestName) || person.name;
      // Somebody who only needs an introduction can't rename or restyle the bot of the workspace.
      if (person.needsOnboarding) {
        workspace.agentName =
          firstLetters(request.agentName?.trim() ?? "", longestName) || workspace.agentName;
        // Must be settled before the color, which is kept only for the "custom" avatar and emptied
        // for others.
        workspace.agentAvatar = request.agentAvatar || workspace.agentAvatar;
        workspace.agentColor = workspace.agentAvatar === "custom" ? (request.agentColor ?? "") : "";
      }
      const chosen = samplePersonalities.find((one) => one.id === request.agentPersonality);
      // Notes in the person's own words win over the summary of the chosen personality. With
      // neither, welcome gets undefined.
      const personality = request.agentPersonalityNotes?.trim() || chosen?.summary;
      // Has to run before the flags are cleared. Completing a second time can still change the
      // person's name, but welcomes nobody again.
      if (person.needsOnboarding || person.needsIntroduction) welcome(cloud, person, workspace, personality);
      person.needsOnboarding = false;
      person.needsIntroduction = false;
      cloud.changed("workspaces");
      return {};
    },

    listLooks(_, context) {
      signedIn(cloud, context);
      return { looks: sampleLooks.map((look) => ({ ...look })) };
    },

    listPersonalities(_, context) {
      signedIn(cloud, context);
      return { personalities: samplePersonalities.map((one) => ({ ...one })) };
    },
  };
}

/** The workspace that a newcomer sets up, or the one they joined. */
function ownWorkspaceId(cloud: Cloud, { person, signIn }: Caller): string {
  const workspaces = workspacesOf(cloud, person.id);
  // The workspace of the sign-in counts only while the person still belongs to it; otherwise their
  // first one is taken.
  const known = workspaces.find((one) => one.id === signIn.workspaceId) ?? workspaces[0];
  if (known) return known.id;
  const owner = person.name || person.email.split("@")[0]!;
  const name = `${owner.charAt(0).toUpperCase()}${owner.slice(1)}’s studio`;
  const { organization, workspace } = addOrganization(cloud, person.id, name);
  // Moves the sign-in to the new workspace, so the next call finds it above and creates nothing.
  signIn.organizationId = organization.id;
  signIn.workspaceId = workspace.id;
  cloud.changed("members");
  return workspace.id;
}
