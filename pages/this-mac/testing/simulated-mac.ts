/*
 * Stands in for the services behind the pages with an in-memory router transport, so that tests
 * can run real clients against it. A test sets the state through change, which wakes the open
 * watch streams to send it anew, while requests that would act on a Mac are only noted in asked.
 * Such a request changes no state by itself: after an install or a connection the test has to call
 * change to play the outcome.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { createRouterTransport, type Transport } from "@connectrpc/connect";
import { GetSessionResponseSchema, AuthService } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import {
  type ConnectLocalComputerRequest,
  type LocalAgentSchema,
  LocalComputerBackground,
  type LocalComputerItem,
  LocalComputerSchema,
  LocalComputerService,
  LocalComputerSetupSchema,
} from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { OrganizationService } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { WorkspaceService } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";

type MacState = MessageInitShape<typeof LocalComputerSchema>;
type SetupState = MessageInitShape<typeof LocalComputerSetupSchema>;

/** A Mac whose state a test decides, and what the pages asked of it. */
export interface SimulatedMac {
  readonly transport: Transport;
  readonly asked: {
    readonly connections: ConnectLocalComputerRequest[];
    readonly opened: LocalComputerItem[];
    installs: number;
  };
  agents: MessageInitShape<typeof LocalAgentSchema>[];
  /** What macOS says when the app asks to work in the background. */
  backgroundAnswer: LocalComputerBackground;
  /** Replaces what is given; everybody who watches hears of it. */
  readonly change: (mac: MacState, setup?: SetupState) => void;
}

export function simulatedMac(): SimulatedMac {
  let mac: MacState = {};
  let setup: SetupState = {};
  // One entry for each stream that waits for the next change.
  const wakes = new Set<() => void>();

  // Sends the current state at once, then sleeps until a change or the end of the call. Since read
  // runs anew on each round, two changes in quick succession may arrive as one message that holds
  // the latest state.
  async function* watch<Message>(read: () => Message, signal: AbortSignal): AsyncGenerator<Message> {
    while (!signal.aborted) {
      yield read();
      await new Promise<void>((resolve) => {
        wakes.add(resolve);
        signal.addEventListener("abort", () => resolve(), { once: true });
      });
    }
  }

  const simulated: SimulatedMac = {
    asked: { connections: [], opened: [], installs: 0 },
    agents: [],
    backgroundAnswer: LocalComputerBackground.ON,
    change(nextMac, nextSetup = {}) {
      // The merge is shallow: change({}, { extension }) keeps the tools, but a new tools or drive
      // object replaces the former one whole, so its other fields have to be given again.
      mac = Object.assign({}, mac, nextMac);
      setup = Object.assign({}, setup, nextSetup);
      for (const wake of wakes) wake();
      // A promise resolves once, so the used entries go. The streams run on only after this method
      // has returned, and add themselves again for the next change.
      wakes.clear();
    },
    transport: createRouterTransport(({ service }) => {
      service(LocalComputerService, {
        watchLocalComputer: (_, { signal }) =>
          watch(() => ({ computer: create(LocalComputerSchema, mac) }), signal),
        watchLocalComputerSetup: (_, { signal }) =>
          watch(() => ({ setup: create(LocalComputerSetupSchema, setup) }), signal),
        // Read at the time of the call, so a test may still assign agents after the page is
        // rendered. The same holds for backgroundAnswer below.
        checkLocalComputerAgents: () => ({ agents: simulated.agents }),
        installLocalComputerTools() {
          simulated.asked.installs += 1;
          return {};
        },
        connectLocalComputer(request) {
          simulated.asked.connections.push(request);
          return {};
        },
        setLocalComputerBackground: () => ({ background: simulated.backgroundAnswer }),
        openLocalComputerItem({ item }) {
          simulated.asked.opened.push(item);
          return {};
        },
      });
      service(AuthService, {
        getSession: () =>
          create(GetSessionResponseSchema, {
            user: { id: "maya" },
            activeOrganizationId: "tidewater",
            activeWorkspaceId: "studio",
          }),
      });
      service(OrganizationService, {
        listOrganizations: () => ({
          organizations: [
            { id: "tidewater", name: "Tidewater Studio" },
            { id: "harbor", name: "Harbor Press" },
          ],
        }),
      });
      service(WorkspaceService, {
        listWorkspaces: () => ({
          workspaces: [
            { id: "studio", organizationId: "tidewater" },
            { id: "press", organizationId: "harbor" },
          ],
        }),
      });
    }),
  };
  return simulated;
}
