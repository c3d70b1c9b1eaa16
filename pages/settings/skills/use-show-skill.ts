import { useRouter } from "@tanstack/react-router";

interface SkillSearch {
  readonly skill?: string | undefined;
  readonly place?: string | undefined;
}

/** Changes which skill shows on the skills page. What ends when the person is elsewhere already leaves them there. */
export function useShowSkill(workspaceId: string) {
  const router = useRouter();
  return async (change: (before: SkillSearch) => SkillSearch, replace = false): Promise<void> => {
    if (router.latestLocation.pathname !== `/settings/workspaces/${workspaceId}/skills`) return;
    await router.navigate({
      to: "/settings/workspaces/$workspaceId/skills",
      params: { workspaceId },
      search: change,
      replace,
      resetScroll: false,
    });
  };
}
