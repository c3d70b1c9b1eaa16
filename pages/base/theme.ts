import { createContext, useContext, useSyncExternalStore } from "react";
import { localKeys, pageEvents } from "./storage-keys.ts";

type ThemeSetting = "light" | "dark" | "system";
export type ColorScheme = "light" | "dark";

const storageKey = localKeys.theme;
const changeEvent = pageEvents.themeChange;
const darkQuery = "(prefers-color-scheme: dark)";

/** Forces a scheme on a subtree, for components that pick colours in code. */
export const ColorSchemeContext = createContext<ColorScheme | undefined>(undefined);

/** First in the document's head, so that the right scheme is there before anything is painted. */
export const themeScript = `(() => {
  const apply = () => {
    let theme;
    try { theme = localStorage.getItem("${storageKey}"); } catch {}
    document.documentElement.dataset.theme = theme === "light" || theme === "dark" ? theme : "system";
    dispatchEvent(new Event("${changeEvent}"));
  };
  apply();
  addEventListener("storage", (event) => {
    if (event.key === "${storageKey}" || event.key === null) apply();
  });
})();`;

export function useTheme(): readonly [ThemeSetting, (setting: ThemeSetting) => void] {
  const setting = useSyncExternalStore(onThemeChange, currentTheme, () => "system" as const);
  return [setting, setTheme];
}

/** The scheme a component should draw in. */
export function useColorScheme(): ColorScheme {
  const forced = useContext(ColorSchemeContext);
  const [setting] = useTheme();
  const systemIsDark = useSyncExternalStore(
    onSystemChange,
    () => matchMedia(darkQuery).matches,
    () => false,
  );
  return forced ?? (setting === "system" ? (systemIsDark ? "dark" : "light") : setting);
}

function currentTheme(): ThemeSetting {
  const theme = document.documentElement.dataset["theme"];
  return theme === "light" || theme === "dark" ? theme : "system";
}

function setTheme(setting: ThemeSetting): void {
  try {
    localStorage.setItem(storageKey, setting);
  } catch {
    // Storage may be full or forbidden: the choice then lasts as long as this document.
  }
  document.documentElement.dataset["theme"] = setting;
  dispatchEvent(new Event(changeEvent));
}

function onThemeChange(listener: () => void): () => void {
  addEventListener(changeEvent, listener);
  return () => removeEventListener(changeEvent, listener);
}

function onSystemChange(listener: () => void): () => void {
  const query = matchMedia(darkQuery);
  query.addEventListener("change", listener);
  return () => query.removeEventListener("change", listener);
}
