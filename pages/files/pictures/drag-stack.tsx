import { useEffect, useRef } from "react";
import { createPortal } from "react-dom";
import { prefersReducedMotion } from "~/pages/base/reduced-motion.ts";
import type { DragPoint } from "~/pages/repositories/drag/file-drag-source.ts";
import { type FileEntry, isPlainFolder } from "~/pages/repositories/file-entry.ts";
import { FileKindIcon } from "~/pages/repositories/kinds/file-kind-icon.tsx";
import { FolderGlyph } from "~/pages/repositories/kinds/folder-glyph.tsx";
import { thumbnailContentId } from "~/pages/repositories/thumbnail-query.ts";
import { FilePreview } from "./file-preview.tsx";

interface DragStackProps {
  readonly repositoryId: string;
  /** The one under the pointer first. */
  readonly files: readonly FileEntry[];
  /** Of all that is dragged. */
  readonly count: number;
  /** Where the drag began. */
  readonly origin: DragPoint;
}

const mostCards = 4;
const sizePx = 72;
const stepPx = 6;

/** Follows the pointer with the pictures of what is dragged. */
export function DragStack({ repositoryId, files, count, origin }: DragStackProps) {
  const stack = useRef<HTMLDivElement>(null);
  const cards = files.slice(0, mostCards);
  const { x, y } = origin;
  useEffect(() => (stack.current ? followPointer(stack.current, { x, y }) : undefined), [x, y]);
  return createPortal(
    <div ref={stack} aria-hidden className="pointer-events-none fixed top-0 left-0 z-drag size-18">
      {cards.map((file, depth) => (
        <div
          key={file.id}
          style={{ translate: `0 ${depth * stepPx}px`, zIndex: mostCards - depth }}
          className="absolute inset-0 grid place-items-center overflow-hidden rounded-lg bg-card text-fg-secondary shadow-ui-overlay"
        >
          {isPlainFolder(file) ? (
            <FolderGlyph className="w-4/5" />
          ) : thumbnailContentId(file) ? (
            <FilePreview file={file} repositoryId={repositoryId} fit="cover" className="size-full" />
          ) : (
            <FileKindIcon entry={file} className="size-8" />
          )}
        </div>
      ))}
      {count > 1 && (
        <span className="absolute -end-2 -top-2 z-10 grid h-5 min-w-5 place-items-center rounded-full bg-accent px-1.5 text-xs font-medium text-white tabular-nums">
          {count}
        </span>
      )}
    </div>,
    document.body,
  );
}

const frameMs = 1000 / 60;
const idleMs = 50;
const longestFrame = 0.05;

/** The first card stays at the pointer, and the others swing after it. */
function followPointer(stack: HTMLElement, from: DragPoint): () => void {
  const swings: Swing[] = Array.from({ length: mostCards }, (_, depth) => restingAt(depth));
  const isStill = prefersReducedMotion();
  let pointer = from;
  let velocity = { x: 0, y: 0 };
  let movedAt = performance.now();
  let drawnAt = 0;
  let frame = 0;
  const place = (): void => {
    stack.style.translate = `${pointer.x - sizePx / 2}px ${pointer.y - sizePx / 2}px`;
  };
  const draw = (now: number): void => {
    const seconds = drawnAt ? Math.min(longestFrame, (now - drawnAt) / 1000) : frameMs / 1000;
    drawnAt = now;
    if (now - movedAt > idleMs) velocity = { x: velocity.x * 0.9, y: velocity.y * 0.9 };
    place();
    // Cards may come while files are still being read.
    const cards = [...stack.querySelectorAll<HTMLElement>(":scope > div")];
    let isResting = Math.hypot(velocity.x, velocity.y) < 0.01;
    cards.forEach((card, depth) => {
      const weight = isStill || cards.length < 2 ? 0 : depth / (cards.length - 1);
      const rest = depth * stepPx;
      const swing = swingTo(
        swings[depth]!,
        { x: -velocity.x * weight * lag, y: rest - velocity.y * weight * lag },
        seconds,
      );
      swings[depth] = swing;
      card.style.translate = `${swing.x}px ${swing.y}px`;
      isResting &&= isNear(swing, rest);
    });
    frame = isResting ? 0 : requestAnimationFrame(draw);
    if (isResting) drawnAt = 0;
  };
  const move = ({ clientX: x, clientY: y }: DragEvent): void => {
    if (x === pointer.x && y === pointer.y) return;
    const now = performance.now();
    const frames = Math.max(1, now - movedAt) / frameMs;
    velocity = {
      x: 0.7 * velocity.x + (0.3 * (x - pointer.x)) / frames,
      y: 0.7 * velocity.y + (0.3 * (y - pointer.y)) / frames,
    };
    pointer = { x, y };
    movedAt = now;
    frame ||= requestAnimationFrame(draw);
  };
  place();
  document.addEventListener("dragover", move, true);
  return () => {
    document.removeEventListener("dragover", move, true);
    cancelAnimationFrame(frame);
  };
}

interface Swing extends DragPoint {
  readonly speedX: number;
  readonly speedY: number;
}

const lag = 2.5;
const stiffness = 800;
const damping = 40;
const mass = 0.3;
const longestStep = 1 / 250;

function restingAt(depth: number): Swing {
  return { x: 0, y: depth * stepPx, speedX: 0, speedY: 0 };
}

/** A damped spring. Long frames are taken in steps, in which it stays steady. */
function swingTo(swing: Swing, target: DragPoint, seconds: number): Swing {
  let { x, y, speedX, speedY } = swing;
  for (let left = seconds; left > 0; left -= longestStep) {
    const step = Math.min(left, longestStep);
    speedX += ((-stiffness * (x - target.x) - damping * speedX) / mass) * step;
    speedY += ((-stiffness * (y - target.y) - damping * speedY) / mass) * step;
    x += speedX * step;
    y += speedY * step;
  }
  return { x, y, speedX, speedY };
}

function isNear({ x, y, speedX, speedY }: Swing, restY: number): boolean {
  return Math.abs(x) < 0.1 && Math.abs(y - restY) < 0.1 && Math.hypot(speedX, speedY) < 0.1;
}
