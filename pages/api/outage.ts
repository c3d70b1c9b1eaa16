import type { DescMethod } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { useSyncExternalStore } from "react";
import { errorCode, isFromService, refusalRetryAfter, retryAfterMs } from "~/packages/agreed/retry-after.ts";
import { AuthService } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import type { PageTransport } from "./port-transport.ts";

/** What keeps the whole service from this page; nothing while it answers. */
type OutageState = "maintenance" | "app_update_required" | "unavailable" | undefined;

const outageListeners = new Set<() => void>();
const restrictionListeners = new Set<() => void>();
let outage: OutageState;

export function getOutage(): OutageState {
  return outage;
}

export function subscribeOutage(listener: () => void): () => void {
  outageListeners.add(listener);
  return () => outageListeners.delete(listener);
}

export function useOutage(): OutageState {
  return useSyncExternalStore(subscribeOutage, getOutage, () => undefined);
}

/** Runs the listener whenever a call is refused because the account is restricted, or was signed out elsewhere. */
export function onAccountRestricted(listener: () => void): () => void {
  restrictionListeners.add(listener);
  return () => restrictionListeners.delete(listener);
}

/** Learns from every call whether the service is there. */
export function watchApiErrors(transport: PageTransport): PageTransport {
  return {
    start: () => transport.start(),
    async unary(method, ...call) {
      try {
        const response = await transport.unary(method, ...call);
        heard(method);
        return response;
      } catch (error) {
        failed(method, error);
        throw error;
      }
    },
    async stream(method, ...call) {
      try {
        const response = await transport.stream(method, ...call);
        return { ...response, message: watched(method, response.message) };
      } catch (error) {
        failed(method, error);
        throw error;
      }
    },
  };
}

async function* watched<Message>(
  method: DescMethod,
  messages: AsyncIterable<Message>,
): AsyncGenerator<Message> {
  try {
    for await (const message of messages) {
      heard(method);
      yield message;
    }
  } catch (error) {
    failed(method, error);
    throw error;
  }
}

/** The engine answers the desktop services itself, so they say nothing about the API. */
function heard(method: DescMethod): void {
  if (!method.parent.typeName.startsWith("zumo.desktop.")) setOutage(undefined);
}

function failed(method: DescMethod, error: unknown): void {
  const code = errorCode(error);
  if (code === "maintenance" || code === "app_update_required") setOutage(code);
  else if (retryAfterMs(error) !== undefined && refusalRetryAfter(error) === undefined) {
    setOutage("unavailable");
  }
  const isSignedOut =
    error instanceof ConnectError && error.code === Code.Unauthenticated && isFromService(error);
  // The listeners ask for the session again. If that very call told them to, this would never end.
  if ((isSignedOut || code === "account_restricted") && method !== AuthService.method.getSession) {
    for (const listener of restrictionListeners) listener();
  }
}

function setOutage(next: OutageState): void {
  if (next === outage) return;
  outage = next;
  for (const listener of outageListeners) listener();
}
