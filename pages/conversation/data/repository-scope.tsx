import { createContext, use, type ReactNode } from "react";
import { usePersonalRepository } from "./personal-repository.ts";

/** The repository that this part of the screen works in, when it isn't the person's own. */
export const RepositoryIdContext = createContext<string | undefined>(undefined);

/** What was in effect around the outermost scope: the repository of the chat itself. */
const ChatRepositoryContext = createContext<{ readonly id: string | undefined } | undefined>(undefined);

interface RepositoryScopeProps {
  readonly repositoryId: string;
  readonly children: ReactNode;
}

/** Everything inside works in this repository; an empty id changes nothing. */
export function RepositoryScope({ repositoryId, children }: RepositoryScopeProps) {
  const outer = use(RepositoryIdContext);
  const chat = use(ChatRepositoryContext);
  return (
    <ChatRepositoryContext value={chat ?? { id: outer }}>
      <RepositoryIdContext value={repositoryId || outer}>{children}</RepositoryIdContext>
    </ChatRepositoryContext>
  );
}

export function useRepositoryId(workspaceId: string): string {
  return useOrPersonal(workspaceId, use(RepositoryIdContext));
}

/** The chat's own repository, also from inside a part of it that works in another one. */
export function useChatRepositoryId(workspaceId: string): string {
  const nearest = use(RepositoryIdContext);
  const chat = use(ChatRepositoryContext);
  return useOrPersonal(workspaceId, chat ? chat.id : nearest);
}

/** The empty text is an answer too: a Space whose repository isn't known yet. */
function useOrPersonal(workspaceId: string, repositoryId: string | undefined): string {
  const personal = usePersonalRepository(repositoryId === undefined ? workspaceId : "");
  return repositoryId ?? personal.id;
}
