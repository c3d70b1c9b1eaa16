import { useState } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { drawnText } from "~/pages/ui/drawn-text.ts";
import { commandLines } from "./task-card-rows.ts";

const mostLines = 4;

/** A command, one line for each part that runs by itself. */
export function CommandLines({ command }: { readonly command: string }) {
  const [isExpanded, setExpanded] = useState(false);
  const lines = commandLines(command);
  const shown = isExpanded ? lines : lines.slice(0, mostLines);
  const left = lines.length - shown.length;
  return (
    <div className="grid justify-items-start gap-0.5 rounded-lg bg-fill px-2 py-1.5 font-mono text-xs">
      {shown.map((line, index) => (
        // The lines of a command never change their order, and one may stand twice.
        // oxlint-disable-next-line react/no-array-index-key
        <CommandLine key={index} line={line} />
      ))}
      {left > 0 && (
        <button
          type="button"
          className="font-sans text-fg-tertiary transition-colors over:text-fg"
          onClick={() => setExpanded(true)}
        >
          {left} more
        </button>
      )}
    </div>
  );
}

function CommandLine({ line }: { readonly line: string }) {
  const [program = "", ...words] = line.split(" ");
  return (
    <code className="wrap-anywhere">
      <span aria-hidden className="text-fg-tertiary select-none">
        ${" "}
      </span>
      <strong className="font-semibold">{drawnText(program)}</strong>
      {words.map((word, index) => (
        // As above.
        // oxlint-disable-next-line react/no-array-index-key
        <span key={index} className={cn(word.startsWith("-") && "text-fg-tertiary")}>
          {" "}
          {drawnText(word)}
        </span>
      ))}
    </code>
  );
}
