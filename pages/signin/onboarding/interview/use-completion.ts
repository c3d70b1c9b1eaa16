import { Code, ConnectError } from "@connectrpc/connect";
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { OrganizationRole } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { organizationClient } from "~/pages/api/clients/organization.ts";
import { errorMessage, isOrganizationFull, isAlreadyExists } from "~/pages/api/errors.ts";
import { workspacesQuery } from "~/pages/api/queries.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { refetchBehindSession } from "~/pages/api/refetch-all.ts";
import { repeatWhileOnline } from "~/pages/api/repeat.ts";
import { wait } from "~/pages/api/wait.ts";
import { startOver } from "./use-interview.ts";

const longestWaitForBotMs = 3000;

/** Invitations that failed for the same reason. */
export interface InviteFailureGroup {
  readonly emails: readonly string[];
  readonly message: string;
  /** Inviting them again from the settings may work. */
  readonly settings: boolean;
}

/** What became of the invitations. */
interface Invited {
  readonly sent: number;
  readonly failures: readonly InviteFailureGroup[];
}

interface CompletionOptions {
  readonly organizationId: string;
  /** Whom the person wants to invite. */
  readonly emails: readonly string[];
  readonly start: () => Promise<{ readonly workspaceId: string }>;
  readonly finish: () => Promise<unknown>;
  readonly onEnd: () => void;
  /** The onboarding is over, and nobody is left to be invited. */
  readonly onInvited: () => void;
}

/**
 * Invites the others, and then ends the onboarding. Whoever is interrupted comes back to its end, which invites again: who
 * has an invitation already needs no other.
 */
export function useCompletion(options: CompletionOptions) {
  const { organizationId, emails, start, finish, onEnd, onInvited } = options;
  const queries = useQueryClient();
  return useMutation({
    mutationKey: queryKeys.completeOnboarding(),
    async mutationFn(): Promise<Invited> {
      onEnd();
      const { workspaceId } = await start();
      const role = OrganizationRole.MEMBER;
      const results = await Promise.allSettled(
        emails.map((email) =>
          repeatWhileOnline(() =>
            organizationClient.inviteMember({ organizationId, email, role, workspaceIds: [workspaceId] }),
          ),
        ),
      );
      const failures = results.flatMap((result, index) =>
        result.status === "rejected" && !isAlreadyExists(result.reason)
          ? [{ email: emails[index]!, error: result.reason as unknown }]
          : [],
      );
      await finish();
      onInvited();
      const session = refetchBehindSession(queries);
      // The chat that opens next shows the bot that the person has just made, unless that takes too long to hear of.
      const bot = queries.fetchQuery(workspacesQuery).catch(() => undefined);
      await Promise.race([bot, wait(longestWaitForBotMs)]);
      await session;
      return { sent: emails.length - failures.length, failures: groupFailures(failures) };
    },
    onError: (error) => startOver(error, queries),
  });
}

const refusals: ReadonlySet<Code> = new Set([Code.PermissionDenied, Code.InvalidArgument, Code.NotFound]);

export function groupFailures(
  failures: readonly { readonly email: string; readonly error: unknown }[],
): readonly InviteFailureGroup[] {
  const groups = new Map<string, InviteFailureGroup>();
  for (const { email, error } of failures) {
    const message = asSentence(errorMessage(error));
    const { emails = [], settings = false } = groups.get(message) ?? {};
    groups.set(message, { message, emails: [...emails, email], settings: settings || !isRefusal(error) });
  }
  return [...groups.values()];
}

function isRefusal(error: unknown): boolean {
  return isOrganizationFull(error) || (error instanceof ConnectError && refusals.has(error.code));
}

function asSentence(text: string): string {
  return /[.!?]$/.test(text) ? text : `${text}.`;
}
