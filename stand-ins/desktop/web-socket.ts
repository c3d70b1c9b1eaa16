import { createHash } from "node:crypto";
import { EventEmitter } from "node:events";
import type { IncomingMessage } from "node:http";
import type { Duplex } from "node:stream";

const opcode = { continuation: 0, text: 1, binary: 2, close: 8, ping: 9, pong: 10 } as const;
const maskLength = 4;

/** The server's end of a WebSocket with binary messages and no extensions. Emits "close". */
export class WebSocket extends EventEmitter {
  private readonly socket: Duplex;
  private unread: Buffer[] = [];
  private unreadLength = 0;
  /** Bytes that must have come before reading on makes sense. */
  private needed = 2;
  private fragments: Buffer[] = [];
  /** What came before anybody listened. */
  private unheard: Buffer[] = [];
  private listener: ((message: Buffer) => void) | undefined;

  constructor(request: IncomingMessage, socket: Duplex) {
    super();
    this.socket = socket;
    const key = `${request.headers["sec-websocket-key"]}258EAFA5-E914-47DA-95CA-C5AB0DC85B11`;
    socket.write(
      "HTTP/1.1 101 Switching Protocols\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n" +
        `Sec-WebSocket-Accept: ${createHash("sha1").update(key).digest("base64")}\r\n\r\n`,
    );
    socket.on("error", () => {});
    socket.on("close", () => this.emit("close"));
    socket.on("data", (chunk: Buffer) => this.read(chunk));
  }

  /** Hears every message from the first on, however late the listener comes. */
  listen(listener: (message: Buffer) => void): void {
    this.listener = listener;
    this.unheard.splice(0).forEach(listener);
  }

  /** What a test has the app do may begin amid another write, in which a second one would get lost. */
  send(body: Uint8Array): void {
    queueMicrotask(() => {
      this.socket.cork();
      this.socket.write(header(body.length));
      this.socket.write(body);
      this.socket.uncork();
    });
  }

  close(): void {
    this.socket.destroy();
  }

  private read(chunk: Buffer): void {
    this.unread.push(chunk);
    this.unreadLength += chunk.length;
    if (this.unreadLength < this.needed) return;
    let bytes = this.unread.length === 1 ? chunk : Buffer.concat(this.unread);
    for (let size = frameLength(bytes); ; size = frameLength(bytes)) {
      if (bytes.length < size.total) {
        this.needed = size.total;
        break;
      }
      this.takeFrame(bytes, size);
      bytes = bytes.subarray(size.total);
    }
    this.unread = [bytes];
    this.unreadLength = bytes.length;
  }

  private takeFrame(bytes: Buffer, { start, total }: FrameLength): void {
    const kind = bytes[0]! & 15;
    if (kind === opcode.close) this.socket.end();
    if (kind > opcode.binary) return;
    this.fragments.push(unmasked(bytes.subarray(start, total), bytes.subarray(start - maskLength, start)));
    if (!(bytes[0]! & 128)) return;
    const message = this.fragments.length === 1 ? this.fragments[0]! : Buffer.concat(this.fragments);
    this.fragments = [];
    if (this.listener) this.listener(message);
    else this.unheard.push(message);
  }
}

interface FrameLength {
  readonly start: number;
  readonly total: number;
}

/** Where the frame's content starts and ends; as much of its header as is needed to tell, while that is missing. */
function frameLength(bytes: Buffer): FrameLength {
  if (bytes.length < 2) return { start: 2, total: 2 };
  const short = bytes[1]! & 127;
  const start = (short === 126 ? 4 : short === 127 ? 10 : 2) + maskLength;
  if (bytes.length < start) return { start, total: start };
  const length =
    short === 126 ? bytes.readUInt16BE(2) : short === 127 ? Number(bytes.readBigUInt64BE(2)) : short;
  return { start, total: start + length };
}

function unmasked(masked: Buffer, mask: Buffer): Buffer {
  // A fresh copy starts at a multiple of four, so most of it can be unmasked by words.
  const body = Buffer.allocUnsafeSlow(masked.length);
  masked.copy(body);
  const words = new Uint32Array(body.buffer, body.byteOffset, body.length >> 2);
  const maskWord = mask.readUInt32LE(0);
  for (let i = 0; i < words.length; i++) words[i]! ^= maskWord;
  for (let i = words.length * 4; i < body.length; i++) body[i]! ^= mask[i & 3]!;
  return body;
}

function header(length: number): Buffer {
  const first = 128 | opcode.binary;
  if (length < 126) return Buffer.from([first, length]);
  if (length < 65536) return Buffer.from([first, 126, length >> 8, length & 255]);
  const bytes = Buffer.alloc(10);
  bytes[0] = first;
  bytes[1] = 127;
  bytes.writeBigUInt64BE(BigInt(length), 2);
  return bytes;
}
