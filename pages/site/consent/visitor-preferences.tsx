import {
  ConsentBanner,
  ConsentDialog,
  type ConsentManagerOptions,
  ConsentManagerProvider,
} from "@c15t/react";
import "@c15t/react/styles.css";
import { useRouter } from "@tanstack/react-router";
import { getOrCreateConsentRuntime } from "c15t";
import { Component, type ReactNode, useEffect } from "react";
import { siteFlags } from "../flags.ts";
import { deleteMeasuringCookies } from "./measuring-cookies.ts";

declare global {
  interface Window {
    dataLayer?: unknown[];
  }
}

const initPath = "/consent.json";
const id = siteFlags.googleAnalyticsId;

/** The banner and the dialog take their colours from the site's tokens, which follow its theme by themselves. */
const visitorConsentTheme = {
  colors: {
    primary: "var(--ui-accent)",
    primaryHover: "var(--ui-accent)",
    surface: "var(--ui-card)",
    surfaceHover: "var(--ui-card)",
    border: "var(--ui-line)",
    borderHover: "var(--ui-line-strong)",
    text: "var(--ui-fg)",
    textMuted: "var(--ui-fg-secondary)",
    textOnPrimary: "#ffffff",
    switchTrackActive: "var(--ui-accent)",
  },
  typography: { fontFamily: "var(--font-sans)" },
  consentActions: { default: { variant: "neutral", mode: "stroke" } },
  slots: { consentWidget: { style: { fontFamily: "inherit" } } },
} as const;

const options: ConsentManagerOptions = {
  mode: "custom",
  consentCategories: ["necessary", "measurement"],
  endpointHandlers: {
    async init() {
      const response = await fetch(initPath);
      if (!response.ok) throw new Error(`${initPath} answered ${response.status}`);
      return answer(await response.json(), response);
    },
    /** The choice stays on the device. */
    async setConsent(request) {
      const { subjectId = "", domain = "", type = "" } = request?.body ?? {};
      return answer({ subjectId, domain, type, consentId: "", domainId: "", givenAt: new Date() });
    },
  },
  // Not loaded at all before the visitor agrees.
  scripts: id
    ? [
        {
          id: "google-analytics",
          src: `https://www.googletagmanager.com/gtag/js?id=${encodeURIComponent(id)}`,
          category: "measurement",
          async: true,
          onBeforeLoad: configureTag,
        },
      ]
    : [],
  callbacks: { onBeforeConsentRevocationReload: deleteMeasuringCookies },
  theme: visitorConsentTheme,
};

const visitorConsentRuntime = getOrCreateConsentRuntime(options);
let consentUiFailed = false;

/** Asks visitors whether their visit may be measured, and lets them change their mind. */
export function VisitorPreferences() {
  useEffect(() => {
    if (!id) return undefined;
    // The tag's own switch: it sends nothing while nobody could take the consent back.
    const offSwitch = `ga-disable-${id}`;
    Object.assign(window, { [offSwitch]: false });
    return () => void Object.assign(window, { [offSwitch]: true });
  }, []);
  const router = useRouter();
  useEffect(
    () =>
      router.subscribe("onBeforeNavigate", ({ fromLocation, toLocation }) =>
        tellAddresses(toLocation.href, fromLocation?.href),
      ),
    [router],
  );
  useEffect(() => {
    window.addEventListener("keydown", leaveDialog);
    return () => window.removeEventListener("keydown", leaveDialog);
  }, []);
  return (
    <VisitorPreferencesBoundary>
      <ConsentManagerProvider options={options}>
        <ConsentBanner description="We use cookies to measure traffic." hideBranding trapFocus={false} />
        <ConsentDialog hideBranding />
      </ConsentManagerProvider>
    </VisitorPreferencesBoundary>
  );
}

export function openVisitorPreferences(): void {
  if (consentUiFailed) location.assign("/privacy");
  else visitorConsentRuntime.consentStore.getState().setActiveUI("dialog");
}

/** The consent manager's dialog has no way out but a choice. Who hasn't made any yet is still asked. */
function leaveDialog({ key }: KeyboardEvent): void {
  const { activeUI, hasConsented, setActiveUI } = visitorConsentRuntime.consentStore.getState();
  if (key === "Escape" && activeUI === "dialog") setActiveUI(hasConsented() ? "none" : "banner");
}

/** Without the interface, the privacy policy tells how to object. */
class VisitorPreferencesBoundary extends Component<{ readonly children: ReactNode }> {
  override readonly state = { hasFailed: false };

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override componentDidCatch(): void {
    consentUiFailed = true;
    if (visitorConsentRuntime.consentStore.getState().activeUI === "dialog") location.assign("/privacy");
  }

  override render() {
    return !this.state.hasFailed && this.props.children;
  }
}

function configureTag(): void {
  tell("js", new Date());
  tellAddresses(location.href, document.referrer);
  tell("config", id, { allow_google_signals: false, allow_ad_personalization_signals: false });
}

/** Where the visitor is and was, without what only they should know, such as the code of an invitation. */
function tellAddresses(current: string, last = ""): void {
  const bare = (address: string) => new URL(address, location.origin).href.replace(/[?#].*/, "");
  tell("set", { page_location: bare(current), page_referrer: last && bare(last) });
}

/** The tag reads `arguments` objects, not lists. */
function tell(..._words: readonly unknown[]): void {
  // oxlint-disable-next-line prefer-rest-params
  (window.dataLayer ??= []).push(arguments);
}

function answer<Data>(data: Data, response: Response | null = null) {
  return { data, ok: true, error: null, response };
}
