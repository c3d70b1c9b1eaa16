import type { JsonValue } from "@bufbuild/protobuf";
import { vi } from "vitest";
import { frameRights } from "~/packages/agreed/frame-policy.ts";
import { hearPosts } from "../agent-frame/hear-posts.ts";
import { keepFocus } from "../agent-frame/keep-focus.ts";
import { linkPage, type PageHost } from "../agent-frame/page-link.ts";
import { buildAgentPageDocument } from "../document/page-document.ts";
import { buildFrameHostPage } from "../frame/host-page.ts";
import hostScript from "../frame/host-script.ts?script";
import type { FrameCall, FrameHandOff, FrameState, PageUse } from "../protocol/messages.ts";

export const stateOfTests: FrameState = {
  theme: "light",
  live: true,
  mode: "live",
  building: false,
  place: "panel",
  visibleHeight: 600,
  width: 600,
  size: "regular",
  pointer: "fine",
  path: "apps/shop/index.html",
  fonts: "here",
};

/** Opens a page the way the app does, and notes what the page asks for. */
export function openPage(html: string, state: Partial<FrameState> = {}, changes: Partial<PageHost> = {}) {
  const calls: FrameCall[] = [];
  const told: string[] = [];
  const sizes: number[] = [];
  const uses: PageUse[] = [];
  const presses = vi.fn<() => void>();
  let save: (value: JsonValue) => void;
  const saved = new Promise<JsonValue>((resolve) => (save = resolve));
  let leave: () => void;
  const left = new Promise<void>((resolve) => (leave = resolve));
  const whole = { ...stateOfTests, ...state };
  const host: PageHost = {
    title: "Test",
    situation: () => ({ ...whole, focused: false }),
    serve: (call) => {
      calls.push(call);
      if (call.method === "zumo.save") save(call.params.value);
      return Promise.resolve(null);
    },
    isAtHand: () => false,
    onSize: (height) => sizes.push(height),
    onScroll: () => {},
    onEscape: () => told.push("escape"),
    onPress: () => {
      presses();
      keeper.pressed();
    },
    onUse: (use) => uses.push(use),
    onMotion: () => {},
    onLeft: () => {
      keeper.stop();
      frame.remove();
      leave();
    },
    tell: (text) => told.push(text),
    ...changes,
  };
  const frame = document.createElement("iframe");
  for (const [name, value] of Object.entries(frameRights)) frame.setAttribute(name, value);
  frame.style.cssText = "width: 600px; height: 400px; border: 0";
  frame.srcdoc = buildFrameHostPage("light", hostScript);
  const { port1, port2 } = new MessageChannel();
  const link = linkPage(port1, () => host);
  frame.addEventListener(
    "load",
    () => {
      const doc = buildAgentPageDocument({ html, state: whole });
      const handOff: FrameHandOff = { type: "zumo/port", doc, title: "Test", theme: "light" };
      frame.contentWindow?.postMessage(handOff, "*", [port2]);
    },
    { once: true },
  );
  document.body.append(frame);
  const keeper = keepFocus(frame, () => host.onLeft());
  const stopHearing = hearPosts(frame, () => host.onLeft());
  return {
    frame,
    link,
    calls,
    told,
    sizes,
    uses,
    presses,
    saved,
    left,
    close: () => {
      keeper.stop();
      stopHearing();
      link.close();
      // A frame that goes with the focus takes it from these tests' own frame, and only some time later.
      window.focus();
      frame.remove();
    },
  };
}
