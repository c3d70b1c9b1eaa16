/*
 * Carries messages and port traffic between the app and whichever document the main frame shows.
 * What is sent before a document's socket is connected is queued, and `connect` flushes it in
 * order. `showNext` drops socket, queue and ports when another document commits, while `detach`
 * ends the frame for good, after which sending or reading its address throws.
 */
import { EventEmitter } from "node:events";
import type { WebFrameMain as ElectronFrame } from "electron";
import { decode, encode } from "./codec.ts";
import { frame, frameKind, parseFrame, type ChannelMessage } from "./frames.ts";
import { closedByHolder, releasePorts, sentThrough, type MessagePortMain, type PortHolder } from "./ports.ts";
import type { WebSocket } from "./web-socket.ts";

type Members = "top" | "parent" | "url" | "origin" | "detached" | "isDestroyed" | "send" | "postMessage";

/** A window's main frame: one object for all the documents that it shows one after another. */
export class WebFrameMain extends EventEmitter implements PortHolder, Pick<ElectronFrame, Members> {
  readonly heldPorts = new Set<number>();
  readonly parent = null;
  detached = false;
  /** Documents may share an address. When each began, in the browser's own words, tells them apart. */
  document: { begunAt?: string | undefined } = {};
  /**
   * A function, because the address changes while the frame object stays.
   */
  private readonly currentUrl: () => string;
  private socket: WebSocket | undefined;
  private unsent: Uint8Array[] = [];

  constructor(currentUrl: () => string) {
    super();
    this.currentUrl = currentUrl;
  }

  get top(): ElectronFrame {
    return this as unknown as ElectronFrame;
  }

  get url(): string {
    this.needsPage();
    return this.currentUrl();
  }

  get origin(): string {
    if (!URL.canParse(this.url)) return "null";
    const { protocol, host, origin } = new URL(this.url);
    return protocol === "app:" ? `app://${host}` : origin;
  }

  isDestroyed(): boolean {
    return this.detached;
  }

  send(channel: string, ...args: readonly unknown[]): void {
    this.tell(channel, args, []);
  }

  postMessage(channel: string, message: unknown, transfer: readonly unknown[] = []): void {
    this.tell(channel, [message], transfer as readonly MessagePortMain[]);
  }

  connect(socket: WebSocket, receive: (channel: string, args: readonly unknown[]) => void): void {
    this.socket = socket;
    // Emptied and sent without a pause, so later messages can't overtake the queued ones.
    for (const bytes of this.unsent.splice(0)) socket.send(bytes);
    socket.on("close", () => {
      // An earlier document's socket may close late and must not release the ports of the current
      // one.
      if (socket === this.socket) releasePorts(this);
    });
    socket.listen((bytes) => {
      // Drops what a former document still says after its successor is there.
      if (socket !== this.socket) return;
      const { kind, port, body } = parseFrame(bytes);
      if (kind === frameKind.port) sentThrough(port, body);
      else if (kind === frameKind.portClosed) closedByHolder(port);
      else {
        const { channel, args } = decode(body) as ChannelMessage;
        receive(channel, args);
      }
    });
  }

  /** Another document is there. What the last one held or didn't hear is gone with it. */
  showNext(): void {
    releasePorts(this);
    // A new object, not a cleared one: a join still waiting for the old document sees by identity
    // that it is too late.
    this.document = {};
    this.socket = undefined;
    this.unsent = [];
  }

  detach(): void {
    this.detached = true;
    releasePorts(this);
  }

  /**
   * For a crash: the ports go, but the frame stays usable.
   */
  releaseAll(): void {
    releasePorts(this);
  }

  deliver(port: number, body: Uint8Array): void {
    this.transmit(frame(frameKind.port, port, body));
  }

  tellClosed(port: number): void {
    this.transmit(frame(frameKind.portClosed, port));
  }

  private tell(channel: string, args: readonly unknown[], transfer: readonly MessagePortMain[]): void {
    this.needsPage();
    const message: ChannelMessage = { channel, args, ports: transfer.map((port) => port.id) };
    // Goes out before the ports are handed over, so the page gets the message naming them first.
    this.transmit(frame(frameKind.message, 0, encode(message)));
    for (const port of transfer) port.handTo(this);
  }

  /** Whoever kept the frame of a page that is gone finds out. */
  private needsPage(): void {
    if (this.detached) throw new Error("Render frame was disposed before WebFrameMain could be accessed");
  }

  private transmit(bytes: Uint8Array): void {
    if (this.socket) this.socket.send(bytes);
    else this.unsent.push(bytes);
  }
}
