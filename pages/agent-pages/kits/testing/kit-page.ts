import { onTestFinished } from "vitest";
import { agentCSS } from "~/pages/agent-pages/document/agent-stylesheet.ts";
import { frameContentPolicy } from "~/pages/agent-pages/frame/policy.ts";
import sceneScript from "../scene/scene-kit.ts?script";
import type { UiKit } from "../ui/ui-kit.ts";
import uiScript from "../ui/ui-kit.ts?script";

interface KitPage {
  readonly kit: UiKit;
  readonly document: Document;
  /** The first element that matches. */
  readonly part: (selector: string) => HTMLElement;
}

interface KitPageOptions {
  readonly width?: number;
  readonly hasScene?: boolean;
  /** What the page's folder holds. */
  readonly readFile?: (path: string) => Promise<ArrayBuffer>;
}

/** Opens a page as an agent writes it, with the kits and the app's tokens, in a frame of its own. */
export async function openKitPage(
  body: string,
  {
    width = 800,
    hasScene = false,
    readFile = () => Promise.reject(new Error("No such file")),
  }: KitPageOptions = {},
): Promise<KitPage> {
  const frame = document.createElement("iframe");
  Object.assign(frame.style, { width: `${width}px`, height: "600px", border: "0" });
  const script = (text: string) => `<script>${text.replaceAll("</script", "<\\/script")}</script>`;
  const head = [
    `<meta http-equiv="Content-Security-Policy" content="${frameContentPolicy}">`,
    `<style>@layer theme, base, zm-kit;${agentCSS}</style>`,
    script("window.zumo = parent.openingBridge"),
    script(uiScript),
    hasScene ? script(sceneScript) : "",
  ];
  const frameWindow = () => frame.contentWindow as Window & typeof globalThis & { readonly Zumo: UiKit };
  // A page gets copies of its own, as through a port.
  const fileBytes = async (path: string) => frameWindow().structuredClone(await readFile(path));
  const fileURL = async (path: string) => URL.createObjectURL(new Blob([await readFile(path)]));
  const bridge = { fonts: () => Promise.resolve(), [Symbol.for("zumo.files")]: { fileBytes, fileURL } };
  Object.assign(window, { openingBridge: bridge });
  frame.srcdoc = `<!doctype html><html data-theme="light" data-embedded data-place="panel"><head>${head.join("")}</head><body class="zk">${body}</body></html>`;
  const loaded = new Promise((resolve) => {
    frame.addEventListener("load", resolve, { once: true });
  });
  document.body.append(frame);
  onTestFinished(() => frame.remove());
  await loaded;
  const { Zumo: kit, document: page } = frameWindow();
  return { kit, document: page, part: (selector) => page.querySelector<HTMLElement>(selector)! };
}
