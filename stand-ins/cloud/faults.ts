import { Code, ConnectError, type Interceptor } from "@connectrpc/connect";

/** What a call meets instead of its method. */
interface Fault {
  /** The name of an RPC code, such as "unavailable" or "resource_exhausted". */
  readonly code?: string;
  readonly message?: string;
  /** Such as "retry-after" and "x-zumo-error-code". */
  readonly headers?: Readonly<Record<string, string>>;
  readonly delayMs?: number;
  /** The call waits until other faults are set, and meets those. */
  readonly held?: boolean;
  /** The connection breaks off without an answer. */
  readonly cut?: boolean;
  /** The call is never answered. */
  readonly silent?: boolean;
  /** The answer comes without "x-request-id", as one of something in front of the service would. */
  readonly anonymous?: boolean;
}

/** Faults by method, written "AuthService/GetSession"; "*" stands for every method without its own. */
export type Faults = Readonly<Record<string, Fault>>;

/** Reads a table of faults from outside; throws a sentence about the first thing wrong. */
export function parseFaults(body: unknown): Faults {
  if (typeof body !== "object" || body === null || Array.isArray(body))
    throw new Error(
      'Send an object of faults by method, such as {"AuthService/GetSession": {"code": "unavailable"}}.',
    );
  for (const [method, fault] of Object.entries(body)) {
    if (method !== "*" && !/^\w+\/\w+$/.test(method))
      throw new Error(`"${method}" is not a method, such as "AuthService/GetSession".`);
    if (typeof fault !== "object" || fault === null)
      throw new Error(`The fault of "${method}" is not an object.`);
    if ("code" in fault && codeNamed(String(fault.code)) === undefined)
      throw new Error(`"${String(fault.code)}" is not an RPC code.`);
  }
  return body as Faults;
}

export function faultOf(faults: Faults, method: string): Fault | undefined {
  return faults[method] ?? faults["*"];
}

export function faultInterceptor(faults: () => Faults): Interceptor {
  return (next) => async (request) => {
    const fault = faultOf(faults(), `${request.service.typeName.split(".").at(-1)}/${request.method.name}`);
    const code = fault?.code && codeNamed(fault.code);
    if (code) throw new ConnectError(fault.message ?? "This didn’t work. Try again.", code, fault.headers);
    return next(request);
  };
}

function codeNamed(name: string): Code | undefined {
  const member = name
    .split("_")
    .map((word) => word.charAt(0).toUpperCase() + word.slice(1))
    .join("");
  return Object.entries(Code).find(([key]) => key === member)?.[1] as Code | undefined;
}
