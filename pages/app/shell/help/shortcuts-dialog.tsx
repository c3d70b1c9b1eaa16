import { useRef, useState } from "react";
import { fieldHygieneProps } from "~/pages/ui/input.tsx";
import { SearchDialogFrame, searchInputClass } from "~/pages/ui/search-dialog-frame.tsx";
import { ShortcutEditor } from "./shortcut-editor.tsx";

interface ShortcutsDialogProps {
  readonly open: boolean;
  readonly onOpenChange: (open: boolean) => void;
}

/** The keyboard's commands, where each can get another key. */
export function ShortcutsDialog({ open, onOpenChange }: ShortcutsDialogProps) {
  const [query, setQuery] = useState("");
  const searchField = useRef<HTMLInputElement>(null);
  return (
    <SearchDialogFrame
      open={open}
      onOpenChange={onOpenChange}
      title="Keyboard shortcuts"
      input={
        <input
          ref={searchField}
          type="text"
          aria-label="Search shortcuts"
          placeholder="Search shortcuts by name or key"
          {...fieldHygieneProps}
          value={query}
          onChange={(event) => setQuery(event.target.value)}
          className={searchInputClass}
        />
      }
    >
      <ShortcutEditor query={query} searchField={searchField} />
    </SearchDialogFrame>
  );
}
