import { createContext, type ReactNode, use, useMemo } from "react";
import type { Space } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { errorMessage } from "~/pages/api/errors.ts";
import { usePersonalRepository } from "./personal-repository.ts";

/** Whose files a part of the screen works in. Only a known repository is read, written or opened. */
export type ScopedRepository =
  | { readonly state: "known"; readonly id: string }
  | { readonly state: "loading" }
  /** `why` tells the person. */
  | { readonly state: "none"; readonly why: string };

const RepositoryContext = createContext<ScopedRepository | undefined>(undefined);

/** What the outermost scope names: the files of the chat. */
const ChatRepositoryContext = createContext<
  { readonly repository: ScopedRepository | undefined } | undefined
>(undefined);

interface RepositoryScopeProps {
  /** Nothing where a view has none of its own to name: then it works in the one around it. */
  readonly repository: ScopedRepository | undefined;
  readonly children: ReactNode;
}

/** Everything inside works in these files. Without a scope, that is in the person's own. */
export function RepositoryScope({ repository, children }: RepositoryScopeProps) {
  const outer = use(RepositoryContext);
  const known = use(ChatRepositoryContext);
  const chat = useMemo(() => known ?? { repository }, [known, repository]);
  return (
    <ChatRepositoryContext value={chat}>
      <RepositoryContext value={repository ?? outer}>{children}</RepositoryContext>
    </ChatRepositoryContext>
  );
}

/** The repository of what was made or shown, as far as that names one. */
export function knownRepository(id: string | undefined): ScopedRepository | undefined {
  return id ? { state: "known", id } : undefined;
}

export function repositoryOfSpace({ repositoryId }: Pick<Space, "repositoryId">): ScopedRepository {
  const why = "These files aren’t set up, so nothing can be attached.";
  return knownRepository(repositoryId) ?? { state: "none", why };
}

export function useRepository(workspaceId: string): ScopedRepository {
  return useOwnUnless(use(RepositoryContext), workspaceId);
}

function useOwnUnless(scoped: ScopedRepository | undefined, workspaceId: string): ScopedRepository {
  const { id, error } = usePersonalRepository(scoped ? "" : workspaceId);
  return useMemo(() => {
    if (scoped) return scoped;
    if (id) return { state: "known", id };
    return error ? { state: "none", why: errorMessage(error) } : { state: "loading" };
  }, [scoped, id, error]);
}

/** The id of that repository; empty while it isn't known. */
export function useRepositoryId(workspaceId: string): string {
  const repository = useRepository(workspaceId);
  return repository.state === "known" ? repository.id : "";
}

/** The same for the rows of a chat, of which there may be thousands: the scope around them has read it already. */
export function useScopedRepositoryId(): string {
  const repository = use(RepositoryContext);
  return repository?.state === "known" ? repository.id : "";
}

/** The id of the chat's own files, whatever a part of it works in; empty while it isn't known. */
export function useChatRepositoryId(workspaceId: string): string {
  const repository = useOwnUnless(use(ChatRepositoryContext)?.repository, workspaceId);
  return repository.state === "known" ? repository.id : "";
}
