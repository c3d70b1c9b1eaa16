import { Link } from "@tanstack/react-router";
import { useActiveWorkspaceId } from "~/pages/base/active-ids.ts";
import { AuthGate } from "~/pages/signin/auth-gate.tsx";
import { taskNouns } from "~/pages/threads/words/task-nouns.ts";
import { buttonVariants } from "~/pages/ui/button.tsx";
import { ChooseOrganizationEmpty } from "~/pages/ui/empty-state.tsx";
import { AddIcon } from "~/pages/ui/icons.tsx";
import { PageHeading } from "~/pages/ui/page-pieces.tsx";
import { SessionList } from "../tasks/session-list.tsx";

/** The list of everything that the agent worked on beside the chat. */
export function SessionsPage() {
  const workspaceId = useActiveWorkspaceId();
  return (
    <AuthGate>
      <main className="mx-auto w-full max-w-192 px-(--gutter-page) py-12">
        <PageHeading
          title={taskNouns.Many}
          description="Pick up where you left off."
          actions={
            <Link to="/" search={{}} className={buttonVariants({ variant: "secondary", size: "sm" })}>
              <AddIcon />
              New {taskNouns.one}
            </Link>
          }
        />
        {workspaceId ? <SessionList workspaceId={workspaceId} /> : <ChooseOrganizationEmpty />}
      </main>
    </AuthGate>
  );
}
