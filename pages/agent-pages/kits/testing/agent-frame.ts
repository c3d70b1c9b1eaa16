import { onTestFinished } from "vitest";
import { frameContentPolicy } from "~/pages/agent-pages/frame/policy.ts";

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
  return opened;
}
