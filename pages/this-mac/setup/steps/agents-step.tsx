import { LocalAgentKind } from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { CodeFileIcon, iconSize, TerminalIcon } from "~/pages/ui/icons.tsx";
import { CheckRow } from "~/pages/ui/rows.tsx";
import { StateLine } from "../../state-line.tsx";
import type { MacSetupFlow } from "../use-mac-setup-flow.ts";

interface Props {
  readonly flow: Pick<
    MacSetupFlow,
    "agents" | "agentsAnswered" | "agentsError" | "checkingAgents" | "checkAgents" | "chosen" | "pick"
  >;
}

/** Lets the person choose which coding agents may work here. */
export function AgentsStep({ flow }: Props) {
  const { agents, agentsAnswered, agentsError, checkingAgents, checkAgents, chosen, pick } = flow;
  return (
    <>
      <p>Zumo can run these on this Mac with your own sign-in.</p>
      {agents.length > 0 && (
        <div className="-mx-2">
          {agents.map(({ kind }) => (
            <CheckRow key={kind} checked={chosen(kind)} onCheckedChange={(isChosen) => pick(kind, isChosen)}>
              {kind === LocalAgentKind.CODEX ? (
                <CodeFileIcon size={iconSize.md} />
              ) : (
                <TerminalIcon size={iconSize.md} />
              )}
              {nameOf(kind)}
            </CheckRow>
          ))}
        </div>
      )}
      {/* The way on has the focus, and those boxes come before it. */}
      <output className="sr-only">
        {agents.length > 0 && chosenText(agents.filter(({ kind }) => chosen(kind)))}
      </output>
      {!agentsAnswered &&
        (agentsError && !checkingAgents ? (
          <ErrorNotice variant="banner" error={agentsError} retry={checkAgents} />
        ) : (
          <StateLine state="working" text="Looking for Claude Code and Codex…" />
        ))}
    </>
  );
}

function chosenText(agents: readonly { readonly kind: LocalAgentKind }[]): string {
  return agents.length > 0
    ? `Chosen: ${agents.map(({ kind }) => nameOf(kind)).join(" and ")}.`
    : "None chosen.";
}

function nameOf(kind: LocalAgentKind): string {
  return kind === LocalAgentKind.CODEX ? "Codex" : "Claude Code";
}
