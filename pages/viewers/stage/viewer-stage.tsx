import {
  type HTMLAttributes,
  type MouseEvent,
  type ReactNode,
  useEffect,
  useId,
  useMemo,
  useRef,
  useState,
} from "react";
import { takeFreeFocus } from "~/pages/ui/focus/take-free-focus.ts";
import { useFullscreenElement } from "~/pages/ui/use-fullscreen-element.ts";
import { type StageContent, StageContext } from "./stage-content.ts";
import { type StageKeys, useStageKeys } from "./use-stage-keys.ts";

interface ViewerStageProps extends StageKeys {
  readonly content: StageContent;
  /** What is looked at, in words. */
  readonly label: string;
  /** It has been given more room; absent where it can't be. */
  readonly isExpanded?: boolean | undefined;
  /** There is nothing on it yet. */
  readonly isEmpty?: boolean;
  readonly isLoading?: boolean;
  /** Lets the person drag the file out. */
  readonly drag?: Pick<HTMLAttributes<HTMLElement>, "draggable" | "onDragStart"> | undefined;
  readonly children: ReactNode;
}

/** Where one file is looked at large. It has the keys, says what they do, and can fill the screen. */
export function ViewerStage(props: ViewerStageProps) {
  const { content, label, isExpanded, isEmpty = false, isLoading = false, drag, children } = props;
  const root = useRef<HTMLDivElement>(null);
  const [stage, setStage] = useState<HTMLElement | null>(null);
  const isFull = useFullscreenElement(stage);
  const helpId = useId();
  const said = useChange(label, isExpanded);
  useStageKeys(root, stage, props);
  const takesKeys = !isEmpty && !props.isPeek;
  useEffect(() => {
    if (takesKeys) takeFreeFocus(stage);
  }, [stage, takesKeys]);
  const wasFull = useRef(isFull);
  useEffect(() => {
    if (wasFull.current === isFull) return;
    wasFull.current = isFull;
    // The controls were drawn anew in another place, and the focus they had is lost.
    stage?.focus({ preventScroll: true });
  }, [isFull, stage]);
  const place = useMemo(() => ({ stage, isFull }), [stage, isFull]);
  const toolbar = content.toolbar;
  return (
    <StageContext value={place}>
      <div ref={root} className="flex size-full min-h-0 flex-col">
        {/* oxlint-disable-next-line jsx-a11y/click-events-have-key-events, jsx-a11y/no-noninteractive-element-interactions -- a press only brings the keys here */}
        <section
          ref={setStage}
          {...drag}
          role="application"
          aria-label={label}
          aria-roledescription={content.role}
          aria-describedby={helpId}
          // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- its keys work while it has the focus
          tabIndex={isEmpty ? undefined : 0}
          data-loading={isLoading || undefined}
          onClick={takeFocus}
          // One row for the file: in full screen, open menus stand in here, too.
          className="relative grid min-h-0 grid-rows-1 flex-1 place-items-center overflow-hidden"
        >
          {children}
          {isFull && toolbar}
        </section>
        <p id={helpId} hidden>
          {content.help}
          {props.onExpand && " F expands."}
        </p>
        <output className="sr-only">{said}</output>
        <output className="sr-only">{content.said}</output>
        {!isFull && toolbar}
      </div>
    </StageContext>
  );
}

const controls = "button, a, input, [role=menu], [role=toolbar]";

function takeFocus({ target, currentTarget }: MouseEvent<HTMLElement>): void {
  const isOwn = currentTarget.contains(target as Node) && !(target as Element).closest(controls);
  if (isOwn) currentTarget.focus({ preventScroll: true });
}

/** What has become of the stage since it was last spoken of. */
function useChange(label: string, isExpanded: boolean | undefined): string {
  const [known, setKnown] = useState({ label, isExpanded, said: "" });
  if (known.label === label && known.isExpanded === isExpanded) return known.said;
  const said = known.label === label ? (isExpanded ? "Expanded" : "Collapsed") : label;
  setKnown({ label, isExpanded, said });
  return said;
}
