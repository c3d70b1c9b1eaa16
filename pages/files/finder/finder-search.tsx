import { type RefObject, useState } from "react";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import { useMediaQuery } from "~/pages/ui/hooks.ts";
import { CloseButton, IconButton } from "~/pages/ui/icon-button.tsx";
import { SearchIcon } from "~/pages/ui/icons.tsx";
import { Input } from "~/pages/ui/input.tsx";
import { type FinderSearchText, noSearch } from "./finder-state.ts";

interface FinderSearchProps {
  readonly field: RefObject<HTMLInputElement | null>;
  readonly value: FinderSearchText;
  readonly onChange: (value: FinderSearchText) => void;
  readonly hasPlaces: boolean;
  /** The Finder is on screen. */
  readonly isVisible: () => boolean;
  /** Leads from the field to what it found. */
  readonly onDown: () => void;
}

/** The search field; in narrow windows it hides behind its icon while it isn't used. */
export function FinderSearch({ field, value, onChange, hasPlaces, isVisible, onDown }: FinderSearchProps) {
  const isNarrow = useMediaQuery("(max-width: 760px)");
  const [isOpen, setOpen] = useState(false);
  useShortcuts("library", undefined, {
    "library.search": {
      when: isVisible,
      run() {
        setOpen(true);
        field.current?.focus();
      },
    },
  });
  if (isNarrow && !isOpen && !value.text)
    return (
      <>
        <span className="flex-1" />
        <IconButton label="Search files" shortcut="library.search" onClick={() => setOpen(true)}>
          <SearchIcon />
        </IconButton>
      </>
    );
  return (
    <form
      className="min-w-0 flex-1 px-1"
      onSubmit={(event) => {
        event.preventDefault();
        onChange({ ...value, entered: value.text.trim() });
      }}
    >
      <Input
        ref={field}
        variant="search"
        size="sm"
        aria-label="Search files"
        placeholder={hasPlaces ? "Search all files" : "Search files"}
        value={value.text}
        onBlur={() => setOpen(false)}
        onKeyDown={(event) => {
          if (event.key !== "ArrowDown") return;
          event.preventDefault();
          onDown();
        }}
        // It shows because the person has asked for it.
        // oxlint-disable-next-line jsx-a11y/no-autofocus
        autoFocus={isNarrow}
        onChange={({ target }) => onChange({ ...value, text: target.value })}
        end={
          value.text ? (
            <CloseButton
              label="Clear search"
              size="2xs"
              onClick={() => {
                onChange(noSearch);
                setOpen(true);
                field.current?.focus();
              }}
            />
          ) : undefined
        }
      />
    </form>
  );
}
