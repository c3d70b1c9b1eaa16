/*
 * Answers what is known about stored files: index states, descriptions, matches by name or by
 * described content, and skills. Each method passes an access check before it reads the cloud's
 * state: repositoryFor for one repository, workspaceMemberOf for a workspace, or readable for a
 * list of ids. The searches then walk each readable tree, build a flat list of matches and let
 * pageOf cut it. Skills are read from the files of a repository on each call and joined with the
 * built-in ones.
 */
import { Code, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import { searchKey } from "~/packages/agreed/search-key.ts";
import type { ContextService } from "~/packages/api/gen/zumo/context/v1/context_pb.ts";
import { builtinSkills } from "~/packages/samples/skills.ts";
import { workspaceMemberOf } from "../caller.ts";
import type { Cloud } from "../cloud.ts";
import { contentOf } from "../files/contents.ts";
import { indexOf } from "../files/indexing.ts";
import { rankIn, repositoryFor, repositoryOf } from "../files/repositories.ts";
import { descriptionOf } from "../files/sample-contents.ts";
import { byName, childNamed, childrenOf, pathOf, treeAt } from "../files/tree.ts";
import { pageOf } from "../paging.ts";
import type { NodeRecord, RepositoryRecord } from "../records.ts";
import { refusal } from "../refusal.ts";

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
      // The result isn't used: the call is here to fail for a caller who may not reach the
      // repository.
      repositoryFor(cloud, context, { workspaceId, repoId: repositoryId });
      // Gives one entry per id, in the order asked. Content without an index is "excluded", so one
      // unknown id doesn't fail the whole request.
      return {
        indexes: contentIds.map((sourceVersionId) => ({
          sourceVersionId,
          status: indexOf(cloud, sourceVersionId)?.status ?? "excluded",
        })),
      };
    },

    getFileContext({ workspaceId, repositoryId, contentId, segmentOffset, pageSize }, context) {
      repositoryFor(cloud, context, { workspaceId, repoId: repositoryId });
      const index = indexOf(cloud, contentId);
      if (!index) throw refusal(Code.NotFound, "Nothing is known about this file yet.");
      // An index may not have its description yet. The answer then has the status with an empty
      // summary and no segments.
      const { summary = "", moments = [] } = index.described ?? {};
      // A page size of 0 counts as 10. With 25 moments and offset 10, end is 20, the ordinals run
      // from 10 to 19 and the next offset is 20. From 20, end is 30, five moments are left and no
      // next offset is given.
      const end = segmentOffset + (pageSize || 10);
      return {
        index: { sourceVersionId: contentId, status: index.status },
        context: {
          summary,
          segments: moments.slice(segmentOffset, end).map((moment, at) => ({
            ordinal: segmentOffset + at,
            startMs: BigInt(moment.startMs),
            endMs: BigInt(moment.endMs),
            description: moment.description,
            transcript: moment.transcript,
          })),
        },
        nextSegmentOffset: end < moments.length ? end : undefined,
      };
    },

    searchRepositoryFiles({ workspaceId, repositoryIds, query, pageSize, pageToken }, context) {
      // Query and names go through the same searchKey, which is why "ecume" finds "Écume 9.txt".
      const sought = searchKey(query).trim();
      // Words may stand in the name in any order. If nothing is left of the query, split gives one
      // empty word, which every name includes, so all files match.
      const words = sought.split(/\s+/);
      // As 1 or 0, so that the sort below can subtract one from the other.
      const begins = ({ name }: NodeRecord) => Number(searchKey(name).startsWith(sought));
      const found = readable(cloud, context, workspaceId, repositoryIds).flatMap((repository) => {
        const tree = treeAt(repository);
        // The root has no parent and is never a match. Sorting happens within one repository, so
        // matches stay grouped by repository. Hidden files go last, once paths are known, because
        // a dot at the start of any part hides what is below it: "a/.b/c" is dropped, "a.b" stays.
        return [...tree.values()]
          .filter((node) => node.parentId && words.every((word) => searchKey(node.name).includes(word)))
          .toSorted((one, other) => begins(other) - begins(one) || byName(one, other))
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

    searchRepositoryMedia({ workspaceId, repositoryIds, query, pageSize, pageToken }, context) {
      // Built once for the query, then used both to choose the moments and to order them.
      const likeness = likenessTo(query);
      const found = readable(cloud, context, workspaceId, repositoryIds).flatMap((repository) => {
        const tree = treeAt(repository);
        return [...tree.values()].flatMap((node) => {
          const contentId = cloud.state.admissions[node.admissionId]?.contentId ?? "";
          const described = descriptionOf(contentId);
          const { summary = "", moments = [] } = described ?? {};
          // A picture is one moment.
          const listed = moments.length > 0 ? moments : [{ startMs: 0, endMs: 0, description: summary }];
          // Each matching moment is a result of its own, so one film can appear several times. The
          // ordinal counts all its moments: if only the second matches, it is 1.
          return listed.flatMap((moment, segmentOrdinal) =>
            described && likeness(moment.description) > 0
              ? [
                  {
                    repositoryId: repository.id,
                    path: pathOf(tree, node),
                    contentId,
                    indexId: contentId,
                    segmentOrdinal,
                    startMs: BigInt(moment.startMs),
                    endMs: BigInt(moment.endMs),
                    description: moment.description,
                  },
                ]
              : [],
          );
        });
      });
      // Unlike the search by name, this orders the matches of all repositories together. Equal
      // scores keep their order, since toSorted is stable. The key includes the ordinal because
      // repository and path alone don't tell two moments of a film apart.
      const { page, nextPageToken } = pageOf(
        found.toSorted((one, other) => likeness(other.description) - likeness(one.description)),
        pageSize,
        pageToken,
        (one) => `${one.repositoryId}/${one.path}/${one.segmentOrdinal}`,
      );
      return { results: page, nextPageToken };
    },

    listSkills({ workspaceId, repositoryId, builtin }, context) {
      const { person } = workspaceMemberOf(cloud, context, workspaceId);
      const own = repositoryOf(cloud, workspaceId, "personal", person.id);
      // A named repository has to pass the access check; without one, the caller's personal
      // repository is read.
      const repository = repositoryId
        ? repositoryFor(cloud, context, { workspaceId, repoId: repositoryId }).repository
        : own;
      // Asking for built-in skills skips the files, and a person without a personal repository
      // simply has none. The built-in ones are added only if no repository is named.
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
      // Only built-in skills are looked up, so the name of a folder in "Skills" doesn't count
      // here.
      const skill = builtinSkills.find((one) => one.name === name);
      if (!skill) throw refusal(Code.NotFound, "This skill is no longer here.");
      return { markdown: skill.markdown };
    },
  };
}

/**
 * How many of the query's words a text holds. A few words must all be there; a whole sentence, which is how
 * the app asks for similar files, has to share two that carry meaning.
 */
function likenessTo(query: string): (text: string) => number {
  // Runs of letters and digits in any script are words; punctuation separates them.
  const words = query.toLowerCase().match(/[\p{L}\p{N}]+/gu) ?? [];
  const isShort = words.length <= 3;
  // "vase plate" needs both words. In a query of four words or more, those of up to three letters
  // and repeats are dropped first.
  const telling = isShort ? words : [...new Set(words.filter((word) => word.length > 3))];
  return (text) => {
    const shared = telling.filter((word) => text.toLowerCase().includes(word)).length;
    // A query without words requires none and shares none; the 1 then makes it match every text
    // instead of scoring 0. Words are found inside longer ones too, so "cup" matches "cupboard".
    return shared >= (isShort ? telling.length : 2) ? shared || 1 : 0;
  };
}

/**
 * Ids that are unknown, from another workspace or not open to the caller are dropped silently. The
 * result follows the order of the state, not that of the ids.
 */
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

interface KeptSkill {
  readonly name: string;
  readonly description: string;
  readonly prompts: readonly string[];
}

/** Every folder in "Skills" is a skill of its name. One whose SKILL.md doesn't say what it does is named as faulty. */
function skillsIn(cloud: Cloud, repository: RepositoryRecord) {
  const tree = treeAt(repository);
  const folder = childNamed(tree, repository.rootId, "Skills");
  const skills: KeptSkill[] = [];
  const diagnostics: { code: string; path: string; message: string }[] = [];
  for (const skill of folder ? childrenOf(tree, folder.id).toSorted(byName) : []) {
    const textOf = (name: string) => contentOf(cloud, childNamed(tree, skill.id, name))?.toString();
    const instructions = textOf("SKILL.md");
    // A folder without instructions waits for them.
    if (skill.kind !== "directory" || instructions === undefined) continue;
    // The head has to start at the file's first character and ends at the first closing line of
    // dashes. Without one it is empty, which leads to a diagnostic below.
    const head = /^---\r?\n(.*?)\r?\n---/s.exec(instructions)?.[1] ?? "";
    // One pair of equal quotes around the value is removed: "Names shots." in quotes loses them,
    // while a value that opens with one kind and ends with the other keeps both.
    const description = /^description:\s*(.+)$/m
      .exec(head)?.[1]
      ?.trim()
      .replace(/^(["'])(.*)\1$/, "$2");
    // Prompts are the list lines of prompts.md without their "- " or "* "; a missing file gives
    // none.
    if (description)
      skills.push({
        name: skill.name,
        description,
        prompts: [...(textOf("prompts.md") ?? "").matchAll(/^[-*] (.+)$/gm)].map(([, prompt]) => prompt!),
      });
    else
      diagnostics.push({
        code: "invalid_skill",
        path: `/Skills/${skill.name}/SKILL.md`,
        message: "This SKILL.md doesn’t say what the skill does.",
      });
  }
  return { skills, diagnostics };
}
