import { renderHook } from "@testing-library/react";
import { act } from "react";
import { afterEach, expect, test } from "vitest";
import { ColorSchemeContext, themeScript, useColorScheme, useTheme } from "./theme.ts";

afterEach(() => localStorage.clear());

test("what is stored applies before the first paint, and follows other windows", () => {
  localStorage.setItem("zumo.theme", "blue");
  const script = document.createElement("script");
  script.textContent = themeScript;
  document.head.append(script);
  const { result } = renderHook(() => useTheme());
  expect(document.documentElement.dataset["theme"]).toBe("system");

  act(() => result.current[1]("dark"));
  expect([result.current[0], localStorage.getItem("zumo.theme")]).toEqual(["dark", "dark"]);

  localStorage.clear();
  act(() => void dispatchEvent(new StorageEvent("storage", { key: null })));
  expect(result.current[0]).toBe("system");
});

test("a subtree may be forced to another scheme than the setting's", () => {
  const { result } = renderHook(() => useTheme());
  act(() => result.current[1]("dark"));
  expect(renderHook(() => useColorScheme()).result.current).toBe("dark");
  const forced = renderHook(() => useColorScheme(), {
    wrapper: ({ children }) => <ColorSchemeContext value="light">{children}</ColorSchemeContext>,
  });
  expect(forced.result.current).toBe("light");
});
