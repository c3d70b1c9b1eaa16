import { type ContextType, use, useCallback, useEffect, useLayoutEffect, useRef, useState } from "react";
import { useColorScheme } from "~/pages/base/theme.ts";
import { buildAgentPageDocument } from "../document/page-document.ts";
import { frameRights } from "../frame/policy.ts";
import type { FrameState } from "../protocol/messages.ts";
import { FrameHostContext } from "./frame-host.ts";
import { FrameSpinner } from "./frame-spinner.tsx";
import { frameViewport } from "./frame-viewport.ts";
import type { PageHost } from "./page-link.ts";
import type { AgentFrameProps } from "./shown-page.ts";
import { spendPressOnReturn } from "./spend-press-on-return.ts";
import { readUiDraft } from "./ui-drafts.ts";
import { useFrameLink } from "./use-frame-link.ts";
import type { PageParts } from "./use-page-text.ts";

export interface PageFrameProps
  extends AgentFrameProps, Pick<PageHost, "serve" | "isAtHand" | "tell" | "onLeft"> {
  readonly parts: PageParts;
  readonly title: string;
  /** Under which the device keeps what the person entered. */
  readonly draftKey: string;
  /** It may act for the person. */
  readonly live: boolean;
  readonly width: number;
  /** It has a height of its own, and the page scrolls. */
  readonly expanded: boolean;
  /** The page needs so much height. */
  readonly onHeight: (height: number) => void;
}

interface FrameDocument {
  readonly text: string;
  readonly host: ReturnType<ContextType<typeof FrameHostContext>>;
}

/** The page itself, in its frame. */
export function PageFrame(props: PageFrameProps) {
  const { shown, place = "inline", title, live, expanded, onHeight, onLoaded, scroll, motion } = props;
  const theme = useColorScheme();
  const hostOf = use(FrameHostContext);
  // A page keeps its document: news of it come in by the port, and a new version is a new frame.
  const [page] = useState((): FrameDocument => ({
    text: buildAgentPageDocument({ ...props.parts, state: firstState(props, theme) }),
    host: hostOf(theme),
  }));
  const frame = useRef<HTMLIFrameElement>(null);
  useEffect(spendPressOnReturn, []);
  // A page that loads behind another tells its height before anybody asks for it.
  const lastHeight = useRef(0);
  const sized = scroll?.sized;
  useEffect(() => {
    if (lastHeight.current > 0 && frame.current) sized?.(lastHeight.current, frame.current);
  }, [sized]);
  const hasLoaded = useRef(false);
  const latestOnLoaded = useRef(onLoaded);
  useLayoutEffect(() => {
    latestOnLoaded.current = onLoaded;
  });
  const loaded = useCallback(() => {
    if (hasLoaded.current) return;
    hasLoaded.current = true;
    latestOnLoaded.current?.();
  }, []);
  const building = shown.kind === "live" ? shown.building : undefined;
  const frameTitle = `${title}, made by Zumo${shown.kind === "question" ? " for this question" : ""}`;
  const isFocused = (): boolean => document.activeElement === frame.current;
  const host: PageHost = {
    title,
    serve: props.serve,
    isAtHand: props.isAtHand,
    tell: props.tell,
    onLeft: props.onLeft,
    situation: () => ({
      mode: shown.kind,
      live,
      building: building !== undefined,
      focused: isFocused(),
    }),
    onSize: (height) => {
      onHeight(height);
      lastHeight.current = height;
      if (frame.current) scroll?.sized?.(height, frame.current);
      loaded();
    },
    onScroll: (y) => scroll?.to?.(y),
    onMotion: (method, params) => motion?.onSignal(method, params),
    onEscape: () => {
      if (!isFocused()) return;
      const escape = new KeyboardEvent("keydown", { key: "Escape", bubbles: true, cancelable: true });
      frame.current?.dispatchEvent(escape);
    },
  };
  const { onLoad, isConnected } = useFrameLink(
    {
      doc: page.text,
      title: frameTitle,
      theme,
      live,
      place,
      expanded,
      value: shown.kind === "question" ? shown.value : undefined,
      typed: building?.streamed ? building.html : undefined,
      host,
      onConnect: motion?.onConnect,
    },
    loaded,
  );
  return (
    <>
      <iframe
        ref={frame}
        {...page.host}
        {...frameRights}
        sandbox={frameRights.sandbox}
        title={frameTitle}
        style={{ colorScheme: theme }}
        onLoad={onLoad}
        className="block size-full"
      />
      {!isConnected && (
        <div className="absolute inset-0">
          <FrameSpinner place={place} />
        </div>
      )}
    </>
  );
}

function firstState(props: PageFrameProps, theme: FrameState["theme"]): FrameState {
  const { ui, shown, place = "inline", live, width, scroll } = props;
  const top = scroll?.at();
  return {
    ...frameViewport(undefined, place),
    ...(width && { width }),
    theme,
    live,
    place,
    mode: shown.kind,
    building: shown.kind === "live" && shown.building?.streamed === true,
    path: ui,
    fonts: "host",
    ...(top && { scroll: top }),
    ...(shown.kind === "question"
      ? shown.value !== undefined && { value: shown.value }
      : { draft: readUiDraft(props.draftKey)?.value }),
  };
}
