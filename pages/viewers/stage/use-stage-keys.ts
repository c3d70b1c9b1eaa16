import type { RefObject } from "react";
import { type ShortcutHandlers, useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import type { StageContent, ViewerCommand } from "./stage-content.ts";

export interface StageKeys {
  readonly content: StageContent;
  /** What the keys belong to, where more than the stage does: its head, say. */
  readonly keys?: RefObject<HTMLElement | null> | undefined;
  /** Goes to the file before or after. */
  readonly onStep?: ((by: 1 | -1) => void) | undefined;
  /** Makes room for the stage, or takes it back. */
  readonly onExpand?: (() => void) | undefined;
  /** It is a quick look, which Space closes, and whose keys work wherever the focus is. */
  readonly isPeek?: boolean | undefined;
  /** Something else lies over the stage. */
  readonly isCovered?: boolean | undefined;
}

const commands: readonly ViewerCommand[] = [
  "viewer.play",
  "viewer.mute",
  "viewer.frameBack",
  "viewer.frameForward",
  "viewer.zoomIn",
  "viewer.zoomOut",
  "viewer.fit",
  "viewer.actual",
];
const arrows: readonly ViewerCommand[] = ["viewer.left", "viewer.right", "viewer.up", "viewer.down"];
const steps: Readonly<Partial<Record<ViewerCommand, 1 | -1>>> = { "viewer.left": -1, "viewer.right": 1 };

export function useStageKeys(
  root: RefObject<HTMLElement | null>,
  stage: HTMLElement | null,
  { content, keys = root, onStep, onExpand, isPeek = false, isCovered = false }: StageKeys,
): void {
  function actionOf(
    command: ViewerCommand,
    { shiftKey }: KeyboardEvent,
    isPointed: boolean,
  ): (() => void) | undefined {
    if (isCovered || (isPeek && command === "viewer.play")) return undefined;
    const isOnStage = document.activeElement === stage;
    const own = content.keyOf({ command, isOnStage, isFar: shiftKey });
    const by = steps[command];
    return own ?? (by && onStep && (isOnStage || isPointed) ? () => onStep(by) : undefined);
  }
  const handlersOf = (some: readonly ViewerCommand[], isPointed: boolean): ShortcutHandlers =>
    Object.fromEntries(
      some.map((command) => [
        command,
        {
          when: (event: KeyboardEvent) => actionOf(command, event, isPointed) !== undefined,
          run: (event: KeyboardEvent) => actionOf(command, event, isPointed)?.(),
        },
      ]),
    );
  const expand = { when: () => onExpand !== undefined && !isCovered, run: () => onExpand?.() };
  const options = { layer: isPeek };
  useShortcuts("viewer", keys, { ...handlersOf(commands, false), "viewer.expand": expand }, options);
  // Around the stage, arrows scroll.
  useShortcuts("viewer", root, handlersOf(arrows, false), options);
  // These two also work while the pointer is over the viewer and the focus elsewhere.
  useShortcuts("viewer", root, handlersOf(["viewer.left", "viewer.right"], true), { hover: true });
}
