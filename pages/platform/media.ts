import type { EngineAnswer } from "~/packages/agreed/port-messages.ts";
import { siteOrigin } from "~/packages/agreed/site-origin.ts";
import { runWakeListeners } from "./adapter.ts";
import { MediaAddresses } from "./media-addresses.ts";

// The addresses of the service as this build knows it.
const productionApiHost = "api.zumo.example";
const stagingApiHosts: readonly string[] = ["api.staging.zumo.example", "localhost", "127.0.0.1"];
export const macDownloadPage = `${siteOrigin}/download/mac`;
export const previewBuildsPage = "https://builds.zumo.example/";

const bridge = typeof window === "undefined" ? undefined : window.zumoDesktop;
const apiOrigin = bridge?.api ?? "";

export const isMacPlatform = bridge?.platform === "darwin";

/** The scheme of links that open this app, besides the shared one. */
export const appScheme = bridge?.scheme;

export const macDownloadUrl = apiHost() === productionApiHost ? macDownloadPage : previewBuildsPage;

/** The service is one to try things on, not the one that people work with. */
export function isStagingApi(): boolean {
  return stagingApiHosts.includes(apiHost());
}

export const microphoneDeniedText = "Allow Zumo to use the microphone in your system’s privacy settings.";

const media = new MediaAddresses({ origin: apiOrigin, now: Date.now, onStale: runWakeListeners });

/** The address of a picture the service keeps, such as "/images/" and its id. */
export function mediaUrl(path: string): string {
  return media.urlOf(path);
}

/** Hands a session's answer on, and takes the token of media addresses from it. */
export function trackMediaToken<Answer extends { readonly mediaToken: string }>(
  answer: Promise<Answer>,
): Promise<Answer> {
  return media.track(answer);
}

const signInAnswers: ReadonlySet<unknown> = new Set([
  "zumo.auth.v1.VerifyCodeResponse",
  "zumo.auth.v1.SignInWithAppleResponse",
  "zumo.desktop.v1.SignInInBrowserResponse",
]);

let signIns = 0;

/** How often somebody has signed in since this page began. */
export function countSignIns(): number {
  return signIns;
}

/** Notices on the engine's port that somebody signed in. */
export function watchSignIns(port: MessagePort): void {
  port.addEventListener("message", ({ data }: MessageEvent<EngineAnswer>) => {
    if (data.type !== "result") return;
    const { $typeName } = data.output as { readonly $typeName?: string };
    if (!signInAnswers.has($typeName)) return;
    signIns += 1;
    media.startSession();
  });
}

/** Resolves what the service gives as an address, which may be relative to its own origin. */
export function apiUrl(path: string): URL {
  return new URL(path, apiOrigin || undefined);
}

/** Whether the service itself keeps this picture. What people upload lies there, too, under other addresses. */
export function isServicePicture(url: string): boolean {
  return apiOrigin !== "" && URL.canParse(url) && new URL(url).href.startsWith(apiUrl("/api/media/").href);
}

export function urlWithToken(path: string, token: string): string {
  const url = apiUrl(path);
  url.searchParams.set("token", token);
  return url.href;
}

/** Where a page that is served beside the API reaches a path of it. */
export function apiProxyPath(path: string): string {
  return `/_api${path}`;
}

/** Answers which build of the pages the service has, as JSON {build}. */
export function buildEndpointUrl(): URL {
  return apiUrl("/build");
}

/** A page for what others made: it hosts pages of the agent's in one colour scheme, or draws drawings. */
export function framePageUrl(page: "dark" | "light" | "drawing/page"): string {
  // Pages served from their source have it on their own server.
  return import.meta.env.DEV ? `/frame/${page}.html` : `app://frame/${page}.html`;
}

/** Opens the address that `find` gives in the system browser. */
export async function openExternalUrl(find: () => string | URL | Promise<string | URL>): Promise<true> {
  window.open(await find(), "_blank", "noopener");
  return true;
}

function apiHost(): string {
  return URL.canParse(apiOrigin) ? new URL(apiOrigin).hostname : "";
}
