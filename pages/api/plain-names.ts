import type { Transport } from "@connectrpc/connect";
import { withoutHiddenSigns } from "~/packages/agreed/hidden-signs.ts";

/**
 * For services that deal in names and addresses: of people, Spaces, organizations, bots and computers. Whoever pastes one
 * often brings signs along that nobody sees.
 */
export function plainNames(transport: Transport): Transport {
  return {
    async unary(method, signal, timeoutMs, header, message, contextValues) {
      const request = structuredClone(message);
      dropHiddenSigns(request);
      const response = await transport.unary(method, signal, timeoutMs, header, request, contextValues);
      dropHiddenSigns(response.message);
      return response;
    },
    stream: (...call) => transport.stream(...call),
  };
}

function dropHiddenSigns(values: object): void {
  for (const [key, value] of Object.entries(values))
    if (typeof value === "string") Object.assign(values, { [key]: withoutHiddenSigns(value) });
    else if (typeof value === "object" && value && !ArrayBuffer.isView(value)) dropHiddenSigns(value);
}
