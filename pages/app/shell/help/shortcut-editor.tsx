import { type RefObject, useState } from "react";
import type { ShortcutId } from "~/packages/agreed/shortcuts.ts";
import { resetAllShortcuts } from "~/pages/base/shortcuts/bindings.ts";
import { useShortcutList } from "~/pages/base/shortcuts/list.ts";
import { Button } from "~/pages/ui/button.tsx";
import { filterShortcutRows } from "./filter-shortcuts.ts";
import { ShortcutRow } from "./shortcut-row.tsx";

interface ShortcutEditorProps {
  readonly query: string;
  readonly searchField: RefObject<HTMLInputElement | null>;
}

/** Every command with its keys, which the person may change. */
export function ShortcutEditor({ query, searchField }: ShortcutEditorProps) {
  const groups = useShortcutList();
  const shown = filterShortcutRows(groups, query);
  const [recording, setRecording] = useState<ShortcutId>();
  const [refusal, setRefusal] = useState<{ readonly id: ShortcutId; readonly text: string }>();
  const hasChanges = groups.some(({ commands }) => commands.some(({ changed }) => changed));
  return (
    <>
      <div className="min-h-0 flex-1 overflow-y-auto px-2 pb-2">
        {shown.map(({ scope, name, commands }) => (
          <section key={scope} aria-label={name}>
            <h3 className="px-2 pt-4 pb-1 text-group-label">{name}</h3>
            {commands.map((command) => (
              <ShortcutRow
                key={command.id}
                command={command}
                isRecording={recording === command.id}
                onRecord={(isOn) =>
                  setRecording((current) => {
                    if (isOn) return command.id;
                    return current === command.id ? undefined : current;
                  })
                }
                refusal={refusal?.id === command.id ? refusal.text : ""}
                onRefusal={(text) => setRefusal(text ? { id: command.id, text } : undefined)}
              />
            ))}
          </section>
        ))}
        {shown.length === 0 && (
          <p className="px-2 py-8 text-center text-sm text-fg-secondary">No shortcut matches that.</p>
        )}
      </div>
      <footer className="flex shrink-0 flex-wrap items-center justify-between gap-2 border-t border-line-subtle px-4 py-2">
        <p className="text-meta">Click a shortcut to change it. Saved on this device.</p>
        <Button
          variant="ghost"
          size="xs"
          disabled={!hasChanges}
          onClick={() => {
            setRecording(undefined);
            setRefusal(undefined);
            resetAllShortcuts();
            searchField.current?.focus();
          }}
        >
          Reset to defaults
        </Button>
      </footer>
    </>
  );
}
