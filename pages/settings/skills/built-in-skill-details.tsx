/*
 * Shows one built-in skill from two sources: the listing of built-in skills gives its description
 * and example prompts, and a request of its own gives the full instructions. The two load
 * independently, so the frame and whatever is already known appear at once. The button puts a
 * mention of the skill into the draft of the workspace's main chat and opens that chat.
 */
import { useQuery } from "@tanstack/react-query";
import type { RefObject } from "react";
import type { Workspace } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { contextClient } from "~/pages/api/clients/context.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { skillMentionText } from "~/pages/base/mentions.ts";
import { Button } from "~/pages/ui/button.tsx";
import { Chip } from "~/pages/ui/chip.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { ChatIcon } from "~/pages/ui/icons.tsx";
import { Skeleton, SkeletonText } from "~/pages/ui/skeleton.tsx";
import { useDraftInChat } from "./draft-in-chat.ts";
import { SkillDetailsFrame } from "./skill-details-frame.tsx";
import { builtinSkillsQuery } from "./skill-queries.ts";
import { SkillMarkdown, SkillPrompts } from "./skill-texts-shown.tsx";
import { firstSentence } from "./skill-texts.ts";

interface BuiltInSkillDetailsProps {
  readonly workspace: Workspace;
  readonly name: string;
  readonly scroller: RefObject<HTMLDivElement | null>;
}

/** A skill that every bot has. */
export function BuiltInSkillDetails({ workspace, name, scroller }: BuiltInSkillDetailsProps) {
  const { id: workspaceId } = workspace;
  // Called without a place below, so the text goes to the main chat and not to a Space.
  const draftInChat = useDraftInChat(workspaceId);
  const { data: listing } = useQuery(builtinSkillsQuery(workspaceId));
  // The prefix sets the cache entry apart from one under the bare name: "tidy" is kept as
  // "zumo:tidy". For 30 seconds, opening the skill again uses the kept text without a new request.
  const skill = useQuery({
    queryKey: queryKeys.skillLibrary(workspaceId, `zumo:${name}`),
    // Passing the signal on lets the request be aborted when the query is cancelled.
    queryFn: ({ signal }) => contextClient.getSkill({ workspaceId, name }, { signal }),
    staleTime: 30_000,
  });
  // A listing that is still loading, has failed or lacks the name gives empty values, so the
  // description is left out and the prompts become an empty text. Otherwise the prompts "a" and
  // "b" become the list "- a" and "- b", one to a line.
  const { description = "", prompts = [] } = listing?.skills.find((one) => one.name === name) ?? {};
  // When a refetch fails after an earlier success, the notice stands above the instructions
  // already loaded, which stay readable.
  return (
    <SkillDetailsFrame
      name={name}
      tag={<Chip variant="tag">By Zumo</Chip>}
      where="Included with Zumo"
      scroller={scroller}
      actions={
        <Button onClick={() => draftInChat(skillMentionText(name))}>
          <ChatIcon />
          Try skill
        </Button>
      }
    >
      <div className="grid gap-6">
        {description && <p className="text-sm">{firstSentence(description)}</p>}
        <SkillPrompts name={name} text={prompts.map((prompt) => `- ${prompt}`).join("\n")} />
        {skill.isPending && (
          <Skeleton label={`Opening ${name}`}>
            <SkeletonText lines={6} />
          </Skeleton>
        )}
        {skill.isError && (
          <ErrorNotice
            variant="banner"
            error={skill.error}
            retry={skill.refetch}
            retrying={skill.isFetching}
          />
        )}
        {skill.data && <SkillMarkdown text={skill.data.markdown} />}
      </div>
    </SkillDetailsFrame>
  );
}
