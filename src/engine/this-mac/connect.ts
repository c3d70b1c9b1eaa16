import { isDeepStrictEqual } from "node:util";
import { Code, ConnectError } from "@connectrpc/connect";
import type { Daemon } from "./daemon.ts";
import {
  claim,
  enroll,
  enrollmentFailed,
  forgetFailure,
  keepEnrollment,
  readEnrollment,
} from "./enrollment.ts";
import { failure, precondition, refusal, unavailable, unsupported } from "./failures.ts";
import { computerID } from "./identity.ts";
import { configure, newBootstrapToken, type Registration } from "./registration.ts";
import type { Retire } from "./retire.ts";
import { disconnected, mine, type ThisMac } from "./state.ts";
import { isOldSystem } from "./zmd.ts";

interface ConnectRequest {
  readonly workspaceId: string;
  /** Takes this Mac out of its current enrollment. */
  readonly replace: boolean;
  /** Confirms which kept files go with that; empty for none. */
  readonly discard: string;
  /** The coding agents that may not work here; without it the last choice stays. */
  readonly declined?: readonly string[];
  /** Must still hold when the task's turn comes. */
  readonly still?: () => boolean;
}

export type Connect = (request: ConnectRequest) => Promise<void>;

/** Makes this Mac a computer of one of the person's workspaces. */
export function connecting(
  mac: ThisMac,
  daemon: Daemon,
  retire: Retire,
  /** The folders in which the check of the coding agents found them. */
  agentPath: () => readonly string[] | undefined,
): Connect {
  const { state, folder, log } = mac;

  /** `begun` is the session that asked for this, maybe long before its turn came. */
  const connect = async (
    { workspaceId, replace, discard, declined }: ConnectRequest,
    begun: number,
  ): Promise<void> => {
    const checkSession = () => {
      if (state.session !== begun) throw signedOut();
    };

    await mac.whenAvailable();
    const { user } = await mac.auth.getSession({});
    checkSession();
    if (!user) throw signedOut();
    state.user = user.id;
    if (!state.available) throw precondition(isOldSystem(mac) ? unsupported : unavailable);
    Object.assign(state, { unfinished: false, kept: undefined });
    claim(mac);

    let record = await readEnrollment(mac);
    checkSession();
    const choice = declined
      ? { declinedAgents: declined, agentPath: agentPath() }
      : choiceOf(mine(mac, record) ? record : undefined);
    const isElsewhere = record && (!mine(mac, record) || record.workspaceID !== workspaceId);
    if (isElsewhere && !replace)
      throw precondition("This Mac already belongs to another account or organization.");
    const isFirst = declined !== undefined && (isElsewhere || !record?.gatewayURL);
    if (!record || isElsewhere) {
      // The old enrollment, with its drive, goes only once there is something to take its place.
      const next = await newRecord(workspaceId, user.id, choice);
      checkSession();
      if (isElsewhere) await retire(begun, discard);
      checkSession();
      record = await save(next);
    } else if (!isDeepStrictEqual(choiceOf(record), choice)) record = await save({ ...record, ...choice });
    checkSession();

    const enrolled = await enroll(mac, record, true);
    const isReconfigured = await configure(folder, enrolled);
    checkSession();
    if (isReconfigured || disconnected(mac)) await daemon.restartZmd();
    checkSession();
    if (isFirst && mac.login)
      void log("app:open-at-login", {
        login: await mac.login(true).catch((error: unknown) => failure(error)),
      });
    checkSession();
    await startZmd(isFirst);
  };

  const newRecord = async (
    workspaceId: string,
    userID: string,
    choice: AgentsChoice,
  ): Promise<SavedChoice> => {
    const { workspaces } = await mac.workspaces.listWorkspaces({});
    const workspace = workspaces.find(({ id }) => id === workspaceId);
    if (!workspace) throw new ConnectError("Choose an organization to connect this Mac to.", Code.NotFound);
    return {
      endpoint: mac.endpoint,
      userID,
      workspaceID: workspace.id,
      workspaceName: workspace.name,
      nodeID: await computerID(mac.run, userID, workspace.id),
      bootstrapToken: newBootstrapToken(),
      ...choice,
    };
  };

  const save = async (record: SavedChoice): Promise<Registration> => {
    // A choice that was never made leaves no key behind.
    const kept = JSON.parse(JSON.stringify(record)) as Registration;
    await keepEnrollment(mac, kept);
    return kept;
  };

  /** Whoever sets this Mac up wants it to work without the app, too. */
  const startZmd = async (isFirst: boolean): Promise<void> => {
    const mayHandOver = mac.agent && state.agent !== "enabled" && state.agent !== "requires-approval";
    if (isFirst && mayHandOver) {
      try {
        await daemon.handOver(true);
        return;
      } catch (error) {
        void log("zmd:background", { error: String(error) });
      }
    }
    await daemon.start();
  };

  return (request) => {
    const begun = state.session;
    return mac.serial(async () => {
      if (request.still && !request.still()) return;
      try {
        await connect(request, begun);
      } catch (error) {
        const text = failure(error);
        if (state.unfinished || state.session !== begun) forgetFailure(mac);
        // Connecting takes this Mac over, so no other copy can have displaced it.
        else enrollmentFailed(mac, refusal(error) === "displaced" ? new Error(text) : error);
        void log("local-computer:connect", { error: text });
        const { code, metadata, cause } = ConnectError.from(error);
        throw new ConnectError(text, code, metadata, undefined, cause);
      }
    });
  };
}

interface AgentsChoice {
  readonly declinedAgents: readonly string[] | undefined;
  readonly agentPath: readonly string[] | undefined;
}

type SavedChoice = Omit<Registration, keyof AgentsChoice> & AgentsChoice;

function choiceOf(record: Registration | undefined): AgentsChoice {
  return { declinedAgents: record?.declinedAgents, agentPath: record?.agentPath };
}

function signedOut(): ConnectError {
  return new ConnectError("Sign in to connect this Mac.", Code.Unauthenticated);
}
