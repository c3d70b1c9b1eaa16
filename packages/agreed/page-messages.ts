// What a page and the main process say to each other, and what the bridge hands on to the page.

export const channels = {
  connectEngine: "engine:connect",
  enginePort: "engine:port",
  engineRestarted: "engine:restarted",
  woke: "app:woke",
  openLink: "app:open",
  unsentReply: "app:unsent-reply",
  menuReady: "menu:ready",
  runCommand: "menu:run",
  showingChat: "page:showing",
} as const;

/** Types of the messages that the bridge posts to the page's own window. */
export const pageMessages = {
  port: "zumo:engine",
  restarted: "zumo:engine-restarted",
  woke: "zumo:woke",
  open: "zumo:open",
  unsentReply: "zumo:unsent-reply",
} as const;

/** A link for the app; `outside` tells that it came from the operating system. */
export interface OpenedLink {
  readonly link: string;
  readonly outside: boolean;
}

/** What the person wrote on a notification and didn't arrive. */
export interface UnsentReply {
  /** Leads to where it belongs. */
  readonly link: string;
  readonly reply: string;
}

/** The one object that the bridge gives to a page. */
export interface ZumoDesktop {
  readonly platform: string;
  readonly api?: string;
  readonly scheme?: string;
  readonly crashReports: boolean;
  connectEngine(): void;
  answerMenu(run: (command: string) => void): void;
  showingChat(session: string): void;
}

declare global {
  interface Window {
    readonly zumoDesktop?: ZumoDesktop;
  }
}

/** The arguments every app window receives; the bridge reads them. */
export const windowArguments = {
  api: "--zumo-api",
  origin: "--zumo-origin",
  scheme: "--zumo-scheme",
  crashReports: "--zumo-crash-reports",
} as const;

export const packagedOrigin = "app://zumo";
