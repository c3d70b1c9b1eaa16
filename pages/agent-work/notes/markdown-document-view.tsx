import { useQuery } from "@tanstack/react-query";
import { memo, type ReactNode, useEffect, useRef } from "react";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { failureOf } from "~/pages/api/repeat.ts";
import { fetchBytes, untilRead } from "~/pages/repositories/open-read.ts";
import { takeFreeFocus } from "~/pages/ui/focus/take-free-focus.ts";
import { MarkdownText } from "~/pages/ui/markdown-text.tsx";
import { CannotShowNotice } from "~/pages/viewers/cannot-show-notice.tsx";
import { passageTextMap } from "~/pages/viewers/find/passage-text-map.ts";
import { registerTextMap, type TextMap } from "~/pages/viewers/find/text-map.ts";
import { Opening } from "~/pages/viewers/opening.tsx";

interface MarkdownDocumentViewProps {
  readonly url: string;
  readonly name: string;
  readonly contentId: string;
  /** The id of what says how its keys work. */
  readonly describedBy: string;
  /** Hears of the text each time it is set anew, and of its end. */
  readonly onDrawn: (text: TextMap | undefined) => void;
  /** Lies over the text. */
  readonly children?: ReactNode;
}

/** A Markdown file as a document whose passages can be pointed at. */
export function MarkdownDocumentView(props: MarkdownDocumentViewProps) {
  const { url, name, contentId, describedBy, onDrawn, children } = props;
  const reading = useQuery({
    queryKey: queryKeys.projectPreview("", contentId, "markdown"),
    queryFn: async ({ signal }) => (await fetchBytes(url, name, signal)).text(),
    staleTime: Infinity,
    ...untilRead,
  });
  const text = reading.data;
  if (failureOf(reading)) return <CannotShowNotice />;
  if (text === undefined) return <Opening name={name} />;
  return (
    <div
      ref={takeFreeFocus}
      role="document"
      aria-label={name}
      aria-describedby={describedBy}
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- it scrolls, so the keyboard must reach it
      tabIndex={0}
      className="h-full overflow-auto bg-canvas px-8 py-6 outline-none"
    >
      <div className="relative mx-auto max-w-2xl">
        <PassageText text={text} onDrawn={onDrawn} />
        {children}
      </div>
    </div>
  );
}

interface PassageTextProps extends Pick<MarkdownDocumentViewProps, "onDrawn"> {
  readonly text: string;
}

/** A long text takes long to draw, and the notes around it change with every key. */
const PassageText = memo(function PassageText({ text, onDrawn }: PassageTextProps) {
  const body = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const element = body.current!;
    const read = () => {
      const map = passageTextMap(element);
      registerTextMap(element, map);
      onDrawn(map);
    };
    read();
    // The renderer may come later than the text, and pictures in it later still.
    const changes = new MutationObserver(read);
    changes.observe(element, { childList: true, subtree: true, characterData: true });
    return () => {
      changes.disconnect();
      registerTextMap(element, undefined);
      onDrawn(undefined);
    };
  }, [onDrawn]);
  return (
    <div ref={body} data-passage-text="" data-page={0}>
      <MarkdownText text={text} html />
    </div>
  );
});
