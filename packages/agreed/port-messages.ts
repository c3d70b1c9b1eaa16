// What a page and the engine say to each other over a page's message port.

import type { Code } from "@connectrpc/connect";

export const portVersion = 1;

export type PageMessage =
  | { readonly type: "hello"; readonly version: number }
  | { readonly type: "call"; readonly id: number; readonly procedure: string; readonly input: object }
  | { readonly type: "cancel"; readonly id: number }
  | { readonly type: "reconnect" };

export type EngineAnswer =
  | { readonly type: "result"; readonly id: number; readonly output: object }
  | { readonly type: "item"; readonly id: number; readonly output: object }
  | { readonly type: "end"; readonly id: number }
  | { readonly type: "error"; readonly id: number; readonly error: ErrorBody };

/** An RPC error on its way through the port. A cause named "TypeError" marks a network failure. */
export interface ErrorBody {
  readonly code: Code;
  readonly message: string;
  readonly metadata: readonly (readonly [name: string, value: string])[];
  readonly cause?: { readonly name: string; readonly message: string };
}
