/*
 * Checks how an author is put into words, and that an author once found stays cached without
 * another call to the service.
 */
import { QueryClient, QueryObserver } from "@tanstack/react-query";
import { expect, test, vi } from "vitest";
import { fileClient } from "~/pages/api/clients/file.ts";
import { skillAuthorQuery, skillAuthorText } from "./skill-author.ts";

/**
 * The hyphen and the spaces are deliberate: "b-2" has to match the author id "b2", and the name
 * has to come out as "Jonas".
 */
const members = [{ userId: "b-2", name: "  Jonas Berg " }];

test.each([
  ["a1", "By you"],
  ["b2", "By Jonas"],
  ["c3", ""],
  ["", ""],
])("the author %j", (authorId, text) => {
  expect(skillAuthorText(authorId, "a-1", members)).toBe(text);
  // Two empty ids are equal, but must not count as the same person.
  expect(skillAuthorText("", "", members)).toBe("");
});

test("the service isn’t asked again who made a skill, also when everything is read anew", async () => {
  const ask = vi.spyOn(fileClient, "resolvePath").mockRejectedValue(new Error("asked again"));
  const source = { repository: { workspaceId: "w", repoId: "r" }, branchId: "b" };
  const author = skillAuthorQuery(source, "glazing");
  const queries = new QueryClient();
  queries.setQueryData(author.queryKey, "a1");
  // Covers an invalidation while somebody watches and one after they have left; the second visit
  // then mounts on data already marked as invalid.
  for (const _visit of ["first", "second"]) {
    const leave = new QueryObserver(queries, author).subscribe(() => undefined);
    await queries.invalidateQueries();
    leave();
    await queries.invalidateQueries();
  }
  expect(ask).not.toHaveBeenCalled();
});
