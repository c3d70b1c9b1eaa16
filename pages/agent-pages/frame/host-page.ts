import type { ColorScheme } from "~/pages/base/theme.ts";
// By its path, since the build's own configuration loads this file and doesn't know "~".
import { frameContentPolicy } from "../../../packages/agreed/frame-policy.ts";

/** The document that hosts a page of the agent's. */
export function buildFrameHostPage(theme: ColorScheme, script: string): string {
  return `<!doctype html>
<html style="color-scheme: ${theme}">
<head>
<meta charset="utf-8">
<meta http-equiv="Content-Security-Policy" content="${frameContentPolicy}">
<style>
html, body { margin: 0; height: 100%; overflow: hidden; background: transparent; }
iframe { display: block; width: 100%; height: 100%; border: 0; background: transparent; }
</style>
</head>
<body>
<script>${script.replace(/<\/(script)/gi, "<\\/$1")}</script>
</body>
</html>
`;
}
