import type { Transport } from "@connectrpc/connect";

/**
 * For services that deal in names and addresses: of people, Spaces, organizations, bots and computers. Whoever pastes one
 * often brings marks along that nobody sees.
 */
export function plainNames(transport: Transport): Transport {
  return {
    async unary(method, signal, timeoutMs, header, message, contextValues) {
      const request = structuredClone(message);
      dropDirectionMarks(request);
      const response = await transport.unary(method, signal, timeoutMs, header, request, contextValues);
      dropDirectionMarks(response.message);
      return response;
    },
    stream: (...call) => transport.stream(...call),
  };
}

function dropDirectionMarks(values: object): void {
  for (const [key, value] of Object.entries(values))
    if (typeof value === "string") Object.assign(values, { [key]: withoutDirectionMarks(value) });
    else if (typeof value === "object" && value && !ArrayBuffer.isView(value)) dropDirectionMarks(value);
}

/** Without the characters that turn the direction of writing, also that of the words beside a name. */
export function withoutDirectionMarks(text: string): string {
  return text.replace(/[\u061C\u200E\u200F\u202A-\u202E\u2066-\u2069]/g, "");
}
