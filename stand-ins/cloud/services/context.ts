import { Code, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import type { ContextService } from "~/packages/api/gen/zumo/context/v1/context_pb.ts";
import { builtinSkills } from "~/packages/samples/skills.ts";
import { workspaceMemberOf } from "../caller.ts";
import type { Cloud } from "../cloud.ts";
import { readContent } from "../files/contents.ts";
import { rankIn, repositoryFor, repositoryOf } from "../files/repositories.ts";
import { childNamed, childrenOf, pathOf, treeAt } from "../files/tree.ts";
import { pageOf } from "../paging.ts";
import { refusal } from "../refusal.ts";
import type { RepositoryRecord } from "../state.ts";

type ContextMethods = Pick<
  ServiceImpl<typeof ContextService>,
  | "getIndexStatus"
  | "getFileContext"
  | "searchRepositoryFiles"
  | "searchRepositoryMedia"
  | "listSkills"
  | "getSkill"
>;

/** What can be found out about files: by name, by what their pictures show, and the skills among them. */
export function contextMethods(cloud: Cloud): ContextMethods {
  return {
    getIndexStatus({ workspaceId, repositoryId, contentIds }, context) {
      repositoryFor(cloud, context, refTo(workspaceId, repositoryId));
      return {
        indexes: contentIds.map((sourceVersionId) => ({
          sourceVersionId,
          status: cloud.state.previews[sourceVersionId]?.state === "ready" ? "ready" : "excluded",
        })),
      };
    },

    getFileContext({ workspaceId, repositoryId }, context) {
      repositoryFor(cloud, context, refTo(workspaceId, repositoryId));
      throw refusal(Code.NotFound, "Nothing is known about this file yet.");
    },

    searchRepositoryFiles({ workspaceId, repositoryIds, query, pageSize, pageToken }, context) {
      const words = query.toLowerCase().split(/\s+/).filter(Boolean);
      const found = readable(cloud, context, workspaceId, repositoryIds).flatMap((repository) => {
        const tree = treeAt(repository);
        return [...tree.values()]
          .filter((node) => node.parentId && words.every((word) => node.name.toLowerCase().includes(word)))
          .map((node) => ({
            repositoryId: repository.id,
            nodeId: node.id,
            path: pathOf(tree, node),
            contentId: cloud.state.admissions[node.admissionId]?.contentId,
            directory: node.kind === "directory",
          }))
          .filter(({ path }) => !/(^|\/)\./.test(path));
      });
      const { page, nextPageToken } = pageOf(found, pageSize, pageToken, (one) => one.nodeId);
      return { files: page, nextPageToken };
    },

    searchRepositoryMedia({ workspaceId }, context) {
      workspaceMemberOf(cloud, context, workspaceId);
      throw refusal(Code.FailedPrecondition, "Searching inside pictures and videos isn’t on here.");
    },

    listSkills({ workspaceId, repositoryId, builtin }, context) {
      const { person } = workspaceMemberOf(cloud, context, workspaceId);
      const own = repositoryOf(cloud, workspaceId, "personal", person.id);
      const repository = repositoryId
        ? repositoryFor(cloud, context, refTo(workspaceId, repositoryId)).repository
        : own;
      const kept = builtin || !repository ? { skills: [], diagnostics: [] } : skillsIn(cloud, repository);
      return {
        skills: [...kept.skills, ...(repositoryId ? [] : builtinSkills)].map(
          ({ name, description, prompts }) => ({ name, description, prompts: [...prompts] }),
        ),
        diagnostics: kept.diagnostics,
      };
    },

    getSkill({ workspaceId, name }, context) {
      workspaceMemberOf(cloud, context, workspaceId);
      const skill = builtinSkills.find((one) => one.name === name);
      if (!skill) throw refusal(Code.NotFound, "This skill is no longer here.");
      return { markdown: skill.markdown };
    },
  };
}

function readable(
  cloud: Cloud,
  context: HandlerContext,
  workspaceId: string,
  repositoryIds: readonly string[],
): readonly RepositoryRecord[] {
  const caller = workspaceMemberOf(cloud, context, workspaceId);
  return cloud.state.repositories.filter(
    (one) => one.workspaceId === workspaceId && repositoryIds.includes(one.id) && rankIn(one, caller),
  );
}

type KeptSkill = { readonly name: string; readonly description: string; readonly prompts: readonly string[] };

/** Every folder in "Skills" that says in its SKILL.md what it is; the others are named as faulty. */
function skillsIn(cloud: Cloud, repository: RepositoryRecord) {
  const tree = treeAt(repository);
  const folder = childNamed(tree, repository.rootId, "Skills");
  const skills: KeptSkill[] = [];
  const diagnostics: { code: string; path: string; message: string }[] = [];
  const textOf = (parentId: string, name: string) => {
    const admission = cloud.state.admissions[childNamed(tree, parentId, name)?.admissionId ?? ""];
    return admission ? readContent(cloud, admission).toString() : "";
  };
  for (const skill of folder ? childrenOf(tree, folder.id) : []) {
    if (skill.kind !== "directory") continue;
    const head = /^---\r?\n(.*?)\r?\n---/s.exec(textOf(skill.id, "SKILL.md"))?.[1] ?? "";
    const valueOf = (key: string) =>
      new RegExp(`^${key}:\\s*(.+)$`, "m")
        .exec(head)?.[1]
        ?.trim()
        .replace(/^(["'])(.*)\1$/, "$2") ?? "";
    const [name, description] = [valueOf("name"), valueOf("description")];
    if (name && description)
      skills.push({
        name,
        description,
        prompts: [...textOf(skill.id, "prompts.md").matchAll(/^[-*] (.+)$/gm)].map(([, prompt]) => prompt!),
      });
    else
      diagnostics.push({
        code: "invalid_skill",
        path: `/Skills/${skill.name}/SKILL.md`,
        message: "This SKILL.md doesn’t say its name and description.",
      });
  }
  return { skills, diagnostics };
}

function refTo(workspaceId: string, repoId: string) {
  return { $typeName: "zumo.zmfs.v1.RepositoryRef", workspaceId, repoId } as const;
}
