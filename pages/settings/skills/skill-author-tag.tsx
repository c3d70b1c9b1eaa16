/*
 * Shows a small tag with a skill's author, or nothing while that can't be told. Two queries run in
 * a row: the author's id first, then the organization's members to put a name to it. A skill in
 * the user's own place needs neither.
 */
import { useQuery } from "@tanstack/react-query";
import type { Workspace } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { useUserId } from "~/pages/base/people.ts";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { Chip } from "~/pages/ui/chip.tsx";
import { membersQuery } from "../members/members-query.ts";
import { skillAuthorQuery, skillAuthorText } from "./skill-author.ts";
import type { SkillPlace } from "./skill-places.ts";

interface SkillAuthorTagProps {
  readonly workspace: Workspace;
  readonly source: RepositorySource | undefined;
  readonly place: Pick<SkillPlace, "kind">;
  readonly name: string;
}

/** Who made a skill. */
export function SkillAuthorTag({ workspace, source, place, name }: SkillAuthorTagProps) {
  const isOwn = place.kind === "own";
  const userId = useUserId();
  // Without a source this query is disabled, the id stays empty, and so the members aren't asked
  // for either.
  const { data: authorId = "" } = useQuery(skillAuthorQuery(isOwn ? undefined : source, name));
  const { data: people } = useQuery({
    ...membersQuery(workspace.organizationId),
    enabled: authorId !== "",
    retry: false,
  });
  const text = isOwn ? "By you" : people && skillAuthorText(authorId, userId, people.members);
  return text ? <Chip variant="tag">{text}</Chip> : null;
}
