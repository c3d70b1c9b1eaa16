import { Chip } from "~/pages/ui/chip.tsx";
import { countOf } from "~/pages/ui/format.ts";
import type { PieceFrames } from "./use-piece-frames.ts";

interface StageChipsProps {
  readonly frames: PieceFrames;
  /** What happens to the piece, if anything. */
  readonly status: string;
}

/** Tells over the picture what is missing from it, or about to change it. */
export function StageChips({ frames, status }: StageChipsProps) {
  const { failed = 0, reason } = frames.loading ?? {};
  return (
    <output className="pointer-events-none absolute inset-x-2 top-2 flex flex-wrap justify-center gap-1">
      {failed > 0 && (
        <Chip variant="on-media">{`${countOf(failed, "file")} couldn’t load${reason ? `: ${reason}` : ""}`}</Chip>
      )}
      {status && <Chip variant="on-media">{status}</Chip>}
    </output>
  );
}
