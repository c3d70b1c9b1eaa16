import { Code, ConnectError } from "@connectrpc/connect";
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { OrganizationRole } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { errorMessage, isOrganizationFull, isAlreadyExists } from "~/pages/api/errors.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { organizationClient } from "~/pages/api/clients/organization.ts";
import { doOnce } from "~/pages/api/repeat.ts";
import { startOver } from "./use-interview.ts";

/** Invitations that failed for the same reason. */
export interface InviteFailureGroup {
  readonly emails: readonly string[];
  readonly message: string;
  /** Inviting them again from the settings may work. */
  readonly settings: boolean;
}

interface CompletionOptions {
  readonly organizationId: string;
  /** Whom the person wants to invite. */
  readonly emails: readonly string[];
  readonly joined: boolean;
  readonly start: () => Promise<{ readonly workspaceId: string }>;
  readonly finish: () => Promise<unknown>;
  readonly onEnd: () => void;
}

/** Ends the onboarding, and then invites the others. Gives the invitations that failed. */
export function useCompletion({ organizationId, emails, joined, start, finish, onEnd }: CompletionOptions) {
  const queries = useQueryClient();
  return useMutation({
    mutationKey: queryKeys.completeOnboarding(),
    async mutationFn() {
      onEnd();
      await finish();
      await queries.invalidateQueries();
      const { workspaceId } = await start();
      const role = OrganizationRole.MEMBER;
      const results = await Promise.allSettled(
        emails.map((email) =>
          doOnce(
            `invite ${organizationId} ${email}`,
            () =>
              organizationClient.inviteMember({ organizationId, email, role, workspaceIds: [workspaceId] }),
            isAlreadyExists,
          ),
        ),
      );
      return groupFailures(
        results.flatMap((result, index) =>
          result.status === "rejected" ? [{ email: emails[index]!, error: result.reason as unknown }] : [],
        ),
      );
    },
    onError: (error) => startOver(error, joined, () => queries.resetQueries()),
  });
}

const refusals: ReadonlySet<Code> = new Set([
  Code.PermissionDenied,
  Code.AlreadyExists,
  Code.InvalidArgument,
  Code.NotFound,
]);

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
