import { randomUUID } from "node:crypto";
import type { NotificationAction, NotificationConstructorOptions } from "electron";
import { preventable } from "../event.ts";
import { Surface } from "../surface.ts";
import { tellInTerminal } from "./terminal.ts";

/** A notification in the system's list. Tests click it, press its buttons, reply to it or close it. */
export class Notification extends Surface {
  /** For tests: what the system shows now, by identifier. */
  static readonly shown = new Map<string, Notification>();
  /** Those that were shown and not closed, oldest first. The system knows each by its identifier alone. */
  private static open: readonly Notification[] = [];
  readonly id: string;
  readonly groupId: string;
  title: string;
  body: string;
  actions: readonly NotificationAction[];
  hasReply: boolean;
  replyPlaceholder: string;

  constructor(options: NotificationConstructorOptions = {}) {
    super("Notification");
    this.id = options.id || randomUUID();
    this.groupId = options.groupId ?? "";
    this.title = options.title ?? "";
    this.body = options.body ?? "";
    this.actions = options.actions ?? [];
    this.hasReply = options.hasReply ?? false;
    this.replyPlaceholder = options.replyPlaceholder ?? "";
  }

  static remove(ids: string | readonly string[]): void {
    for (const id of [ids].flat()) Notification.shown.delete(id);
  }

  static removeAll(): void {
    Notification.shown.clear();
  }

  show(): void {
    Notification.shown.set(this.id, this);
    Notification.open = [...Notification.open.filter((one) => one !== this), this];
    tellInTerminal(`Notification: ${this.title}: ${this.body}`);
    setImmediate(() => this.emit("show", preventable()));
  }

  /** Takes away whatever shows under its identifier. */
  close(): void {
    if (!Notification.open.includes(this)) return;
    Notification.open = Notification.open.filter((one) => one !== this);
    Notification.shown.delete(this.id);
    this.emit("close", preventable({ reason: "applicationHidden" }));
  }

  /** For tests: the person clicks it. */
  click(): void {
    this.leave()?.emit("click", preventable());
  }

  /** For tests: the person presses one of its buttons. */
  press(label: string): void {
    const actionIndex = this.actions.findIndex((action) => action.text === label);
    if (actionIndex < 0) throw new Error(`the notification has no button “${label}”`);
    this.leave()?.emit("action", preventable({ actionIndex, selectionIndex: -1 }), actionIndex, -1);
  }

  /** For tests: the person answers in its reply field. */
  answer(reply: string): void {
    if (!this.hasReply) throw new Error("the notification has no reply field");
    this.leave()?.emit("reply", preventable({ reply }), reply);
  }

  /** Leaves the screen. What the person did with it is told to the oldest that is open under its identifier. */
  private leave(): Notification | undefined {
    if (Notification.shown.get(this.id) !== this) return undefined;
    Notification.shown.delete(this.id);
    return Notification.open.find(({ id }) => id === this.id);
  }
}
