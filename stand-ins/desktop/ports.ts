import { EventEmitter } from "node:events";
import type { MessageEvent } from "electron";
import { decode, encode } from "./codec.ts";

/** A document or process that holds ends of message channels. */
export interface PortHolder {
  readonly heldPorts: Set<number>;
  deliver(port: number, body: Uint8Array): void;
  tellClosed(port: number): void;
}

const ports = new Map<number, MessagePortMain>();
let lastId = 0;

/** One end of a channel. It stays known here wherever it is handed, and bytes pass between holders as they are. */
export class MessagePortMain extends EventEmitter {
  readonly id = ++lastId;
  other?: MessagePortMain;
  private holder: PortHolder | undefined;
  private started = false;
  private early: Uint8Array[] = [];

  constructor() {
    super();
    ports.set(this.id, this);
  }

  postMessage(message: unknown): void {
    this.other?.take(encode(message));
  }

  start(): void {
    this.started = true;
    this.takeEarly();
  }

  close(): void {
    this.end(true);
  }

  handTo(holder: PortHolder): void {
    this.holder = holder;
    holder.heldPorts.add(this.id);
    this.takeEarly();
  }

  take(body: Uint8Array): void {
    if (this.holder) this.holder.deliver(this.id, body);
    else if (this.started) this.emit("message", { data: decode(body), ports: [] } satisfies MessageEvent);
    else this.early.push(body);
  }

  end(tellHolder: boolean): void {
    if (!ports.delete(this.id)) return;
    if (tellHolder) this.holder?.tellClosed(this.id);
    this.holder?.heldPorts.delete(this.id);
    this.emit("close");
    this.other?.end(true);
  }

  private takeEarly(): void {
    for (const body of this.early.splice(0)) this.take(body);
  }
}

export class MessageChannelMain {
  readonly port1 = new MessagePortMain();
  readonly port2 = new MessagePortMain();

  constructor() {
    this.port1.other = this.port2;
    this.port2.other = this.port1;
  }
}

/** A holder sent something through a port it holds. */
export function sentThrough(port: number, body: Uint8Array): void {
  ports.get(port)?.other?.take(body);
}

export function closedByHolder(port: number): void {
  ports.get(port)?.end(false);
}

/** A holder is gone, and its ports with it. */
export function releasePorts(holder: PortHolder): void {
  for (const port of holder.heldPorts) closedByHolder(port);
}
