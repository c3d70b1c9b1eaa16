import { Button } from "~/pages/ui/button.tsx";
import { ChipGroup } from "~/pages/ui/chip.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { Slider } from "~/pages/ui/slider.tsx";
import { musicLevelRange } from "../../sound/sound-design.ts";
import { levelText } from "../music-level.ts";

interface MusicLevelControlProps {
  readonly level: number;
  /** Somebody speaks over the music. */
  readonly voiced: boolean;
  /** Tries a level out. */
  readonly onMove: (level: number) => void;
  readonly onKeep: (level: number) => void;
}

const choices = [
  { value: "-6", label: "Quieter" },
  { value: "0", label: "As made" },
  { value: "4", label: "Louder" },
] as const;

export function MusicLevelControl({ level, voiced, onMove, onKeep }: MusicLevelControlProps) {
  return (
    <div className="grid gap-2 text-sm">
      <div className="flex items-center gap-3">
        Level
        <Slider
          label="Music level"
          min={musicLevelRange.min}
          max={musicLevelRange.max}
          step={1}
          value={level}
          valueText={levelText(level)}
          onValueChange={onMove}
          onValueCommitted={(value) => onKeep(value)}
          className="w-auto flex-1"
        />
        <span className="w-16 text-end text-fg-secondary tabular-nums">{levelText(level)}</span>
      </div>
      <ChipGroup
        aria-label="Music level"
        value={String(level)}
        items={choices}
        onValueChange={(value) => onKeep(Number(value))}
      />
      <p className="flex min-h-4 items-center justify-between gap-2 text-meta">
        <span>{voiced && "The music still dips under the voice."}</span>
        <Button
          variant="link"
          disabled={level === 0}
          className={cn(level === 0 && "invisible")}
          onClick={() => onKeep(0)}
        >
          Reset
        </Button>
      </p>
    </div>
  );
}
