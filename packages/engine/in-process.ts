import { create, type DescMethod, type DescService, type MessageInitShape } from "@bufbuild/protobuf";
import {
  Code,
  ConnectError,
  createHandlerContext,
  createServiceImplSpec,
  type MethodImplSpec,
  type ServiceImpl,
  type ServiceImplSpec,
  type Transport,
} from "@connectrpc/connect";

/**
 * Calls services of this very process. An error reaches the caller as it was thrown, with its cause: sent
 * through the RPC runtime's own router it would lose that, and headers of the API's answer would garble it.
 */
export function inProcess(services: readonly ServiceImplSpec[]): Transport {
  const implementations = new Map<DescMethod, MethodImplSpec>();
  for (const { methods } of services) {
    for (const spec of Object.values(methods)) implementations.set(spec.method, spec);
  }
  return {
    async unary(method, signal, _timeoutMs, _header, input) {
      const spec = implementations.get(method);
      if (spec?.kind !== "unary") throw missing(method);
      const context = contextOf(method, signal);
      try {
        const answer = await spec.impl(create(method.input, input), context);
        return {
          ...about(method),
          stream: false,
          message: create(method.output, answer as MessageInitShape<typeof method.output>),
        };
      } finally {
        context.abort();
      }
    },
    async stream(method, signal, _timeoutMs, _header, input) {
      const spec = implementations.get(method);
      if (spec?.kind !== "server_streaming") throw missing(method);
      const { impl } = spec;
      const context = contextOf(method, signal);
      async function* answers() {
        try {
          for await (const request of input) {
            for await (const answer of impl(create(method.input, request), context)) {
              yield create(method.output, answer as MessageInitShape<typeof method.output>);
            }
          }
        } finally {
          context.abort();
        }
      }
      return { ...about(method), stream: true, message: answers() };
    },
  };
}

/** One service with its implementation. */
export function implement<Service extends DescService>(
  service: Service,
  implementation: ServiceImpl<Service>,
): ServiceImplSpec {
  return createServiceImplSpec<Service>(service, implementation);
}

function missing({ parent, name }: DescMethod): ConnectError {
  return new ConnectError(`${parent.typeName}.${name} is not implemented`, Code.Unimplemented);
}

function contextOf(method: DescMethod, requestSignal: AbortSignal | undefined) {
  return createHandlerContext({
    service: method.parent,
    method,
    protocolName: "in-process",
    requestMethod: "POST",
    url: "",
    ...(requestSignal && { requestSignal }),
  });
}

function about<Method extends DescMethod>(method: Method) {
  return { service: method.parent, method, header: new Headers(), trailer: new Headers() };
}
