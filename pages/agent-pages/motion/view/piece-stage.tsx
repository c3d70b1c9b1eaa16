/*
 * Fits the picture of a piece into the room it has and holds one frame for each mounted revision,
 * laid over each other with only the ready one visible. The room is measured in a layout effect;
 * the scale follows from that and from the size of the piece, and both the frames and what lies
 * over them use it. What a frame reports goes out together with its revision, to `frames` or to
 * `onSignal`, so the receiver can tell the frames apart.
 */
import type { JsonValue } from "@bufbuild/protobuf";
import {
  type ComponentProps,
  type ReactNode,
  type Ref,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { useLatest } from "~/pages/base/use-latest.ts";
import { knownRepository, RepositoryScope } from "~/pages/threads/data/repository-scope.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { MotionFrame } from "../../agent-frame/motion-frame.tsx";
import type { PieceFrames } from "./use-piece-frames.ts";

interface PieceStageProps {
  readonly workspaceId: string;
  readonly sessionId: string;
  readonly path: string;
  /** Where the piece was presented at a revision; empty for the files at hand. */
  readonly repositoryOf: (revision: string) => string;
  readonly frames: PieceFrames;
  /** The piece tells what is pointed at. Otherwise it takes no press, which would take the keys from its player. */
  readonly isPointing: boolean;
  /**
   * `revision` names the frame that the signal came from, which needn't be the one that is shown.
   */
  readonly onSignal: (revision: string, method: string, params: Readonly<Record<string, JsonValue>>) => void;
  /** The revision whose files are read as they are now. */
  readonly followed: string;
  readonly ref: Ref<HTMLDivElement>;
  /** What lies over the picture, for so many screen pixels per pixel of the piece. */
  readonly children: (scale: number) => ReactNode;
}

/**
 * Gives the stage its shape until a frame is ready and tells the real size.
 */
const usualSize = { width: 1920, height: 1080 };

/** The picture of a piece, as large as there is room. */
export function PieceStage(props: PieceStageProps) {
  const { workspaceId, sessionId, path, repositoryOf, frames, isPointing } = props;
  const { onSignal, followed, ref, children } = props;
  const { width, height } = frames.ready ?? usualSize;
  const room = useRef<HTMLDivElement>(null);
  const [size, setSize] = useState({ width: 0, height: 0 });
  // Runs before the browser paints, since the state starts at 0 by 0; the observer measures again
  // when the room changes its size.
  useLayoutEffect(() => {
    const measure = (): void => {
      const { clientWidth, clientHeight } = room.current!;
      setSize({ width: clientWidth, height: clientHeight });
    };
    measure();
    const sizes = new ResizeObserver(measure);
    sizes.observe(room.current!);
    return () => sizes.disconnect();
  }, []);
  // The smaller ratio wins, so that the whole picture fits. In a room of 960 by 600, a piece of
  // 1920 by 1080 gets the smaller of 0.5 and 0.56 and shows at 960 by 540. Before the first
  // measurement the scale is 0, and nothing is drawn over the picture.
  const scale = Math.min(size.width / width, size.height / height);
  return (
    <div
      ref={ref}
      tabIndex={-1}
      className="relative flex min-h-0 flex-1 bg-stage p-3 outline-none [&:fullscreen]:p-0"
    >
      <div ref={room} className="grid min-w-0 flex-1 place-items-center overflow-hidden">
        <div
          className="relative overflow-hidden rounded-lg bg-black shadow-ui-media-edge in-[:fullscreen]:rounded-none in-[:fullscreen]:shadow-none"
          style={{ width: width * scale, height: height * scale }}
        >
          {frames.mounted.map((revision) => {
            // The other frames stay mounted at the same size, but hidden and inert. While no
            // revision is ready, none is shown.
            const isShown = revision === frames.ready?.revision;
            return (
              <FrameBox
                key={revision}
                onGone={() => frames.leave(revision)}
                inert={!isShown}
                className={cn(
                  "absolute top-0 left-0 origin-top-left",
                  !isShown && "invisible",
                  !isPointing && "pointer-events-none",
                )}
                style={{ width, height, scale }}
              >
                <RepositoryScope repository={knownRepository(repositoryOf(revision))}>
                  <MotionFrame
                    workspaceId={workspaceId}
                    sessionId={sessionId}
                    ui={path}
                    revisionId={revision}
                    followed={revision === followed}
                    onSignal={(method, params) => onSignal(revision, method, params)}
                    onConnect={(set) => frames.connect(revision, set)}
                    onMissing={(reason) => frames.miss(revision, reason)}
                    onFailed={(reason) => frames.fail(revision, reason)}
                  />
                </RepositoryScope>
              </FrameBox>
            );
          })}
          {scale > 0 && children(scale)}
        </div>
      </div>
    </div>
  );
}

interface FrameBoxProps extends ComponentProps<"div"> {
  readonly onGone: () => void;
}

/** Holds the frame of one revision. */
function FrameBox({ onGone, ...rest }: FrameBoxProps) {
  const leave = useLatest(onGone);
  // The effect does nothing but clean up, so `onGone` is called when the box leaves the tree. It
  // is read through a ref at that moment, because the parent passes a new function with each
  // render.
  useEffect(() => () => leave.current(), [leave]);
  return <div {...rest} />;
}
