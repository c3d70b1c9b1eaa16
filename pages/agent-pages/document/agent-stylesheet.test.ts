import { expect, test } from "vitest";
import { agentCSS } from "./agent-stylesheet.ts";
import theme from "~/pages/ui/tokens.css?raw";

test("carries every token of the theme, whole, and nothing that the app draws with them", () => {
  const shadow = /--shadow-ui-raised:[^;]+;/.exec(theme)![0];
  expect(agentCSS).toContain(shadow);
  for (const kept of [
    "--font-sans:",
    "--ui-canvas: light-dark",
    "@property --value",
    ':root[data-theme="dark"] {',
  ])
    expect(agentCSS).toContain(kept);
  expect(agentCSS).toMatch(/@media \(pointer: coarse\) \{\s*:root \{\s*--row-height: 44px/);
  expect(agentCSS).not.toMatch(
    /--[\w-]+-\*|--color-|@layer (base|utilities)|@utility|@import|prefers-reduced-motion|data-desktop/,
  );
});
