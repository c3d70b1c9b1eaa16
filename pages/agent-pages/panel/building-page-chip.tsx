import { FloatingPillButton } from "~/pages/ui/floating-pill.tsx";
import { StateGlyph } from "~/pages/ui/state-glyph.tsx";

interface BuildingPageChipProps {
  readonly title: string;
  readonly onOpen: () => void;
}

/** Leads to a page while the agent makes it. */
export function BuildingPageChip({ title, onOpen }: BuildingPageChipProps) {
  return (
    <FloatingPillButton onClick={onOpen}>
      <StateGlyph state="working" label={false} />
      {`Building ${title}`}
      <span className="text-fg-secondary">· Open</span>
    </FloatingPillButton>
  );
}
