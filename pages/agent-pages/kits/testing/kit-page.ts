import { agentCSS } from "~/pages/agent-pages/document/agent-stylesheet.ts";
import sceneScript from "../scene/scene-kit.ts?script";
import type { UiKit } from "../ui/ui-kit.ts";
import uiScript from "../ui/ui-kit.ts?script";
import { openAgentFrame } from "./agent-frame.ts";

interface KitPage {
  readonly kit: UiKit;
  readonly document: Document;
  /** The first element that matches. */
  readonly part: (selector: string) => HTMLElement;
}

interface KitPageOptions {
  readonly hasScene?: boolean;
  /** What the page's folder holds. */
  readonly readFile?: (path: string) => Promise<ArrayBuffer>;
}

/** Without a graphics card a room's light takes seconds to work out, and no other test's frame is drawn meanwhile. */
const withoutRoomLight = `
  const { scene } = window.zumo;
  class PMREMGenerator {
    fromScene() { return { texture: null, dispose() {} }; }
    dispose() {}
  }
  window.zumo.scene = { ...scene, THREE: { ...scene.THREE, PMREMGenerator } };
`;

/** Opens a page with the UI kit and the app's tokens. */
export async function openKitPage(
  body: string,
  { hasScene = false, readFile = () => Promise.reject(new Error("No such file")) }: KitPageOptions = {},
): Promise<KitPage> {
  const page = await openAgentFrame({
    root: 'data-theme="light" data-embedded data-place="panel"',
    styles: `@layer theme, base, zm-kit;${agentCSS}`,
    scripts: [uiScript, ...(hasScene ? [sceneScript, withoutRoomLight] : [])],
    body: `<body class="zk">${body}</body>`,
    bridge: (opened) => ({
      fonts: () => Promise.resolve(),
      [Symbol.for("zumo.files")]: {
        fileBytes: async (path: string) => opened.structuredClone(await readFile(path)),
        fileURL: async (path: string) => URL.createObjectURL(new Blob([await readFile(path)])),
      },
    }),
    width: 800,
    height: 600,
  });
  return {
    kit: (page as unknown as { readonly Zumo: UiKit }).Zumo,
    document: page.document,
    part: (selector) => page.document.querySelector<HTMLElement>(selector)!,
  };
}
