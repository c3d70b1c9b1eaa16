import type { PresentedUi } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { detectAgentKits } from "../document/agent-kits.ts";
import type { AgentFrameProps, BuildingPage } from "../agent-frame/shown-page.ts";
import { pageContentKey, showablePage } from "../building/partial-page.ts";
import type { TypedPage } from "../building/use-typed-page.ts";

/** What the panel shows of a page. Another key is another frame. */
export interface PageChoice {
  readonly key: string;
  readonly sessionId: string;
  readonly shown: Extract<AgentFrameProps["shown"], { readonly kind: "live" }>;
}

interface PageSources {
  readonly sessionId: string;
  /** Those with a revision, the oldest first. */
  readonly versions: readonly PresentedUi[];
  /** The revision that the person chose; empty for the newest. */
  readonly chosen: string;
  /** The agent is making the page now. */
  readonly building: boolean;
  /** The turn that made it goes on. */
  readonly busy: boolean;
  readonly typed: TypedPage | undefined;
  /** The file as it is, while the page is being made. */
  readonly file: string | undefined;
}

const unfinishedNote = "This page was never finished, so it has no version. Ask Zumo to finish it.";

/** Decides what of a page there is to see now; nothing while there is only the wish for one. */
export function choosePage(sources: PageSources): PageChoice | undefined {
  const { sessionId, versions, chosen, building, busy } = sources;
  const newest = versions.at(-1);
  const older = versions.findIndex(({ revisionId }) => revisionId === chosen);
  if (older >= 0 && older < versions.length - 1) {
    const note = `Version ${older + 1} of ${versions.length}, read-only. Your work is kept in the newest.`;
    return versionChoice(versions[older]!, { live: false, note });
  }
  const page = building ? buildingPage(sources) : undefined;
  if (page)
    return { key: page.key, sessionId, shown: { kind: "live", revisionId: "", live: false, building: page } };
  if (newest) return versionChoice(newest, { live: true });
  if (building || busy) return undefined;
  return {
    key: "unfinished",
    sessionId,
    shown: { kind: "live", revisionId: "", live: false, note: unfinishedNote },
  };
}

function versionChoice(
  { sessionId, revisionId }: PresentedUi,
  state: { readonly live: boolean; readonly note?: string },
): PageChoice {
  return { key: revisionId, sessionId, shown: { kind: "live", revisionId, ...state } };
}

/** What is being typed is newer than the file, until the command that types it has run. */
function buildingPage({ typed, file }: PageSources): BuildingPage | undefined {
  const text = typed && (typed.append && file !== undefined ? `${file}\n${typed.text}` : typed.text);
  const html = text === undefined ? "" : showablePage(text);
  if (typed && html && (!typed.isWhole || file === undefined || file.trimEnd() !== typed.text.trimEnd()))
    // Other kits need another document.
    return { key: `typing:${typed.callId}:${detectAgentKits(html).join()}`, html, streamed: true };
  return file === undefined
    ? undefined
    : { key: `building:${pageContentKey(file)}`, html: file, streamed: false };
}
