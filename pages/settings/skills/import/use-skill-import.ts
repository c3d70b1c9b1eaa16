import { useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { errorMessageOr } from "~/pages/api/errors.ts";
import { holdUnsavedWork } from "~/pages/base/unsaved-work.ts";
import { useIsHere } from "~/pages/base/use-is-here.ts";
import { projectBranchQuery, type RepositorySource } from "~/pages/repositories/branches.ts";
import { deleteEntry } from "~/pages/repositories/delete-entry.ts";
import { findNode } from "~/pages/repositories/nodes.ts";
import { filesKeeper } from "~/pages/repositories/sync/files-keeper.ts";
import { usePersonalRepository } from "~/pages/threads/data/personal-repository.ts";
import { toast } from "~/pages/ui/toast.tsx";
import { builtinSkillsQuery } from "../skill-queries.ts";
import type { SkillBundle } from "./skill-bundle.ts";
import { writeImportedSkill } from "./write-imported-skill.ts";

export type ImportSkillState =
  | { readonly step: "drop"; readonly error?: string }
  /** Reads and checks as long as there is no name, then writes under it. */
  | { readonly step: "busy"; readonly name: string }
  | {
      readonly step: "clash";
      readonly incoming: SkillBundle;
      /** With a skill of Zumo's; otherwise with one of the person's own. */
      readonly builtIn: boolean;
      /** A name that is free. */
      readonly other: string;
    }
  | { readonly step: "done"; readonly name: string; readonly leftOut: readonly string[] }
  | { readonly step: "failed"; readonly name: string };

interface SkillImport {
  readonly state: ImportSkillState;
  readonly reset: (error?: string) => void;
  /** Reads a skill, and writes it unless its name is taken. */
  readonly start: (read: () => Promise<SkillBundle>) => void;
  readonly land: (incoming: SkillBundle, name: string, replace?: boolean) => Promise<void>;
}

/** Brings a skill into the person's own files. Nothing is written before all of it has been checked. */
export function useSkillImport(workspaceId: string, onLanded: (name: string) => void): SkillImport {
  const queries = useQueryClient();
  const { id: repoId } = usePersonalRepository(workspaceId);
  const [state, setState] = useState<ImportSkillState>({ step: "drop" });
  // Whoever goes elsewhere meanwhile stays there, and is told how it ended.
  const isShown = useIsHere();

  const openFiles = async (): Promise<RepositorySource> => {
    const repository = { workspaceId, repoId };
    const { branchId } = await queries.fetchQuery(projectBranchQuery(repository));
    return { repository, branchId };
  };

  const check = async (read: () => Promise<SkillBundle>) => {
    setState({ step: "busy", name: "" });
    try {
      const incoming = await read();
      const source = await openFiles();
      const { skills } = await queries.fetchQuery(builtinSkillsQuery(workspaceId));
      const isBuiltIn = (name: string) => skills.some((skill) => skill.name === name);
      const isOwn = async (name: string) => (await findNode(source, `/Skills/${name}`)) !== undefined;
      const { name } = incoming;
      const hasOwn = await isOwn(name);
      if (!hasOwn && !isBuiltIn(name)) {
        await land(incoming, name);
        return;
      }
      const numbered = (number: number) => `${name.slice(0, 60)}-${number}`;
      let number = 2;
      while (isBuiltIn(numbered(number)) || (await isOwn(numbered(number)))) number += 1;
      setState({ step: "clash", incoming, builtIn: !hasOwn, other: numbered(number) });
    } catch (error) {
      setState({ step: "drop", error: errorMessageOr(error, "That couldn’t be read.") });
    }
  };

  const land = async (incoming: SkillBundle, name: string, replace = false) => {
    setState({ step: "busy", name });
    const letGo = holdUnsavedWork();
    try {
      const source = await openFiles();
      if (replace) await deleteEntry(source, `/Skills/${name}`);
      await writeImportedSkill(source, incoming, name);
      if (!isShown.current) toast(`Added /${name}`);
      else if (incoming.leftOut.length) setState({ step: "done", name, leftOut: incoming.leftOut });
      else onLanded(name);
    } catch (error) {
      console.error("A skill didn’t all land.", error);
      setState({ step: "failed", name });
      if (!isShown.current)
        toast.error(`/${name} didn’t all land.`, { detail: "What did is in your Skills folder." });
    } finally {
      letGo();
      filesKeeper(queries, { workspaceId, repoId }).changed();
    }
  };

  return {
    state,
    reset: (error) => setState(error === undefined ? { step: "drop" } : { step: "drop", error }),
    start: (read) => void check(read),
    land,
  };
}
