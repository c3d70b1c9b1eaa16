// What travels between the main process and a document: one kind, one port, then the encoded rest.

export const frameKind = { message: 0, port: 1, portClosed: 2 } as const;
type FrameKind = (typeof frameKind)[keyof typeof frameKind];

/** A message on a channel, with the ids of the ports handed over with it. */
export interface ChannelMessage {
  readonly channel: string;
  readonly args: readonly unknown[];
  readonly ports: readonly number[];
}

export function frame(
  kind: FrameKind,
  port: number,
  body: Uint8Array = new Uint8Array(),
): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(5 + body.length);
  bytes[0] = kind;
  new DataView(bytes.buffer).setUint32(1, port);
  bytes.set(body, 5);
  return bytes;
}

export function parseFrame(bytes: Uint8Array): { kind: FrameKind; port: number; body: Uint8Array } {
  return {
    kind: bytes[0] as FrameKind,
    port: new DataView(bytes.buffer, bytes.byteOffset).getUint32(1),
    body: bytes.subarray(5),
  };
}
