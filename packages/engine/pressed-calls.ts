import { type DescMethod, getOption } from "@bufbuild/protobuf";
import type { Interceptor, Transport } from "@connectrpc/connect";
import { longestFarewellMs } from "~/packages/agreed/leaving.ts";
import { AuthService } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { outlives_page } from "~/packages/api/gen/zumo/call/v1/call_pb.ts";
import { OrganizationService } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { WorkspaceService } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { type Clock, steadyClock } from "./retry-hold.ts";

interface PressedCalls {
  /** Hears of every call that goes this way. */
  readonly follow: (transport: Transport) => Transport;
  /** Holds back what leaves the session, until everything that was pressed before has arrived. */
  readonly interceptor: Interceptor;
  /** Every call that is on its way by now has its answer. */
  readonly arrived: () => Promise<void>;
}

/** They end the session, or lead it to a place where a call from the last one may be refused. */
const leaving: ReadonlySet<DescMethod> = new Set<DescMethod>([
  AuthService.method.signOut,
  WorkspaceService.method.selectWorkspace,
  OrganizationService.method.selectOrganization,
]);

/** Keeps account of the calls that carry what a person said or pressed. */
export function pressedCalls(clock: Clock = steadyClock): PressedCalls {
  const running = new Map<Promise<unknown>, DescMethod>();
  const arrived = async (calls: Iterable<Promise<unknown>>): Promise<void> => {
    await Promise.allSettled(calls);
  };
  return {
    follow: (transport) => ({
      async unary(method, ...call) {
        const answer = transport.unary(method, ...call);
        if (!getOption(method, outlives_page)) return answer;
        running.set(answer, method);
        try {
          return await answer;
        } finally {
          running.delete(answer);
        }
      },
      stream: transport.stream.bind(transport),
    }),
    interceptor: (next) => async (request) => {
      if (leaving.has(request.method)) {
        const before = [...running].flatMap(([answer, method]) => (leaving.has(method) ? [] : [answer]));
        await new Promise<void>((resolve) => {
          const stop = clock.after(longestFarewellMs, resolve);
          void arrived(before).then(() => {
            stop();
            resolve();
          });
        });
      }
      return next(request);
    },
    arrived: () => arrived(running.keys()),
  };
}
