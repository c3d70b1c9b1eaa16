import { onTestFinished } from "vitest";
import { frameContentPolicy } from "~/packages/agreed/frame-policy.ts";
import { assetUrl } from "~/pages/base/assets.ts";

type PageWindow = Window & typeof globalThis;

interface AgentPage {
  readonly root?: string;
  readonly styles?: string;
  readonly scripts: readonly string[];
  readonly body: string;
  /** What stands in for the app at the other end. A page gets copies of its own from it, as through a port. */
  readonly bridge: (page: PageWindow) => object;
  readonly width: number;
  readonly height: number;
}

/** Opens a page as an agent writes it, under the rules that hold for such pages. Tests can look inside. */
export async function openAgentFrame(page: AgentPage): Promise<PageWindow> {
  const { root = "", styles = "", scripts, body, bridge, width, height } = page;
  const frame = document.createElement("iframe");
  Object.assign(frame.style, { width: `${width}px`, height: `${height}px`, border: "0" });
  const head = [
    `<meta http-equiv="Content-Security-Policy" content="${frameContentPolicy}">`,
    `<style>${styles}</style>`,
    ...["window.zumo = parent.openingBridge", ...scripts].map(
      (text) => `<script>${text.replaceAll("</script", "<\\/script")}</script>`,
    ),
  ];
  frame.srcdoc = `<!doctype html><html ${root}><head>${head.join("")}</head>${body}</html>`;
  const loaded = new Promise((resolve) => {
    frame.addEventListener("load", resolve, { once: true });
  });
  document.body.append(frame);
  const opened = frame.contentWindow as PageWindow;
  Object.assign(window, { openingBridge: bridge(opened) });
  onTestFinished(() => frame.remove());
  await loaded;
  await addFont(opened);
  return opened;
}

/** Text is measured in the app's own font here, too. */
async function addFont(page: PageWindow): Promise<void> {
  const bytes = await (await fetch(assetUrl("inter.woff2"))).arrayBuffer();
  const inter = await new page.FontFace("Inter", bytes, { weight: "100 900" }).load();
  page.document.fonts.add(inter);
}
