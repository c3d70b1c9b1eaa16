import { SegmentedControl } from "~/pages/ui/segmented.tsx";

interface SkillSidesProps {
  readonly side: "details" | "files";
  /** Shows the other side. */
  readonly onChange: () => void;
}

/** A skill is shown as what it does, or as the folder that it is. */
export function SkillSides({ side, onChange }: SkillSidesProps) {
  return (
    <div className="flex shrink-0 px-4 py-2">
      <SegmentedControl
        size="sm"
        aria-label="Skill"
        value={side}
        onValueChange={(next) => next !== side && onChange()}
        items={[
          { value: "details", label: "Details" },
          { value: "files", label: "Files" },
        ]}
      />
    </div>
  );
}
