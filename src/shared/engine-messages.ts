// Every message between the main process and the engine. They travel as structured clones, in the order sent.

import type { UnsentReply } from "~/packages/agreed/page-messages.ts";

export type ToEngine =
  | EngineInit
  /** Carries one transferred port; `page` counts the ports handed out since the app started. */
  | { readonly type: "connect"; readonly page: number }
  | { readonly type: "presence"; readonly presence: Presence }
  | { readonly type: "woke" }
  | NotificationDeed
  | { readonly type: "this-mac"; readonly action: ThisMacAction }
  /** The app is about to end. Answered by "finished", once what people said or pressed has arrived. */
  | { readonly type: "finish" }
  | Answer;

export type FromEngine =
  | NotificationsMessage
  | NotificationFailedMessage
  | UnsentReplyMessage
  | { readonly type: "update-ready"; readonly ready: boolean }
  | { readonly type: "open-browser"; readonly url: string }
  | { readonly type: "show-window" }
  | { readonly type: "this-mac"; readonly mac: ThisMacSummary }
  | { readonly type: "finished" }
  /** What the person did on a notification has arrived, or was told not to have. */
  | { readonly type: "done"; readonly deed: string }
  | Ask;

/** The first message: everything the engine builds its services from. */
export interface EngineInit {
  readonly type: "init";
  readonly appId: string;
  readonly product: string;
  readonly version: string;
  readonly logs: string;
  readonly data: string;
  /** The API's origin, without a path. */
  readonly api: string;
  readonly clientVersion: string;
  /** Empty for none. */
  readonly clientKey: string;
  /** The session token is kept sealed by the operating system's string encryption. */
  readonly sealed: boolean;
  readonly zmd: string;
  readonly build: string;
  /** An ISO time, or empty. */
  readonly built: string;
  readonly commit: string;
  /** The app runs from its install path, so it may register with the operating system. */
  readonly background: boolean;
  readonly crashReports: boolean;
  readonly crashLogs?: CrashLogSettings;
  /** The release feed; empty when this build does not update itself. */
  readonly updates: string;
  readonly bundle: string;
  /** Folder of update downloads. */
  readonly cache: string;
  /** Folder of files copied to the clipboard. */
  readonly copies: string;
  readonly os: string;
  readonly locale: string;
}

export interface CrashLogSettings {
  /** Folder of the operating system's crash reports. */
  readonly dir: string;
  readonly bundle: string;
  /** Where the crash logs of each outside program go, by the program's name. */
  readonly projects: Readonly<Record<string, string>>;
  readonly own: OwnFacts;
}

/** What every crash report says of the app itself. */
export interface OwnFacts {
  readonly release: string;
  readonly environment: string;
  readonly os: { readonly name: string; readonly version: string };
  readonly device: { readonly arch: string; readonly family: string };
  readonly app: { readonly app_version: string };
}

/** Requests that only the main process can serve. */
export type AskType = "seal" | "open" | "agent" | "login" | "reach" | "install" | "copy";

export interface Ask {
  readonly type: AskType;
  readonly id: number;
  readonly text: string;
}

/** Without `text` the ask failed; `error` is then a sentence for people, when there is one. */
export interface Answer {
  readonly type: "answer";
  readonly id: number;
  readonly text?: string;
  readonly error?: string;
}

export interface Presence {
  readonly state: "active" | "idle" | "locked";
  /** The chat on screen; empty for none. */
  readonly session: string;
  readonly focused: boolean;
}

export interface Banner {
  readonly id: string;
  /** The banner's slot: a newer banner with the same key replaces the older. */
  readonly key: string;
  /** Banners of one thread are grouped. */
  readonly group: string;
  /** `offerOf` tells what people can do on it. */
  readonly kind: string;
  readonly title: string;
  readonly body: string;
  readonly link: string;
  readonly session: string;
  readonly workspace: string;
  /** The approval or question the banner is about. */
  readonly subject: string;
  readonly decideInChat: boolean;
}

/** Under its id, the service takes a reply once, whichever engine sends it. */
export interface NotificationDeed {
  readonly type: "notification";
  readonly deed: string;
  readonly action: BannerAction;
}

export type BannerAction =
  | { readonly banner: Banner; readonly verb: "allow" | "deny" }
  | { readonly banner: Banner; readonly verb: "reply"; readonly text: string };

export interface NotificationsMessage {
  readonly type: "notifications";
  /** Absent when the count is not known. */
  readonly badge?: number;
  readonly show: readonly Banner[];
  readonly remove: readonly { readonly id: string; readonly key: string }[];
  /** A fresh start: earlier banners go. */
  readonly all: boolean;
}

export interface NotificationFailedMessage {
  readonly type: "notification-failed";
  readonly banner: Banner;
  /** Somebody had already decided. */
  readonly handled: boolean;
  readonly reason?: string;
}

export interface UnsentReplyMessage extends UnsentReply {
  readonly type: "unsent-reply";
}

export type ThisMacAction =
  | "background-on"
  | "background-off"
  | "open-drive"
  | "open-drive-settings"
  | "open-background-settings"
  | "hide-menu-bar";

/** What the menu-bar item says of this Mac. Empty texts stand for nothing to say. */
export interface ThisMacSummary {
  readonly shown: boolean;
  readonly runtime: string;
  readonly drive: string;
  readonly mounted: boolean;
  /** The drive must still be turned on in System Settings. */
  readonly enable: boolean;
  readonly background: "none" | "on" | "off" | "approval" | "next-login";
  readonly pending: string;
  readonly error: string;
}
