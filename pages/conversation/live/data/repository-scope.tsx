import { createContext, use, type ReactNode } from "react";
import { usePersonalRepository } from "./personal-repository.ts";

/** The repository that this part of the screen works in, when it isn't the person's own. */
export const RepositoryIdContext = createContext<string | undefined>(undefined);

interface RepositoryScopeProps {
  readonly repositoryId: string;
  readonly children: ReactNode;
}

/** Everything inside works in this repository; an empty id changes nothing. */
export function RepositoryScope({ repositoryId, children }: RepositoryScopeProps) {
  const outer = use(RepositoryIdContext);
  return <RepositoryIdContext value={repositoryId || outer}>{children}</RepositoryIdContext>;
}

export function useRepositoryId(workspaceId: string): string {
  const repositoryId = use(RepositoryIdContext);
  // The empty text is an answer too: a Space whose repository isn't known yet.
  const personal = usePersonalRepository(repositoryId === undefined ? workspaceId : "");
  return repositoryId ?? personal.id;
}
