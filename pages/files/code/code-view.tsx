import { memo, startTransition, useEffect, useMemo, useRef, useState } from "react";
import { drawingLimits } from "~/pages/base/drawing-limits.ts";
import { editableBytes } from "~/pages/repositories/text-file.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { drawnText } from "~/pages/ui/drawn-text.ts";
import { codeLanguageOfName } from "./code-language.ts";
import { codeLines, type CodeToken, type ColouredText, keepSameLines } from "./code-lines.ts";

interface CodeViewProps {
  readonly text: string;
  /** The file's name, which tells the language. */
  readonly name: string;
  readonly className?: string;
}

const typingPauseMs = 120;

/** How code is set, wherever it stands. What is laid over it must wrap at the same places. */
export const codeClass = "font-mono text-xs/5 wrap-anywhere whitespace-pre-wrap [tab-size:2]";

/** A text in the colours of its language. */
export const CodeView = memo(function CodeView({ text, name, className }: CodeViewProps) {
  const isPlain = useMemo(() => isLong(text), [text]);
  const coloured = useColouredText(text, isPlain ? undefined : codeLanguageOfName(name));
  const lines = useMemo(() => (isPlain ? [] : codeLines(text, coloured)), [isPlain, text, coloured]);
  return (
    <pre className={cn(codeClass, className)}>
      {isPlain
        ? drawnText(text)
        : sectionsOf(lines).map((own, index) => <CodeSection key={index} lines={own} />)}
    </pre>
  );
});

/** Each line is an element, and each colour in it another. */
function isLong(text: string): boolean {
  const { length, lines } = drawingLimits.code;
  return text.length > length || text.split("\n", lines + 1).length > lines;
}

const sectionLines = 50;

function sectionsOf(lines: ColouredText["lines"]): readonly ColouredText["lines"][] {
  return Array.from({ length: Math.ceil(lines.length / sectionLines) }, (_, index) =>
    lines.slice(index * sectionLines, (index + 1) * sectionLines),
  );
}

/** Typing in one of thousands of lines goes through those of its section only. */
const CodeSection = memo(
  function CodeSection({ lines }: { readonly lines: ColouredText["lines"] }) {
    return (
      <span className="block">
        {lines.map((tokens, index) => (
          <CodeLine key={index} tokens={tokens} />
        ))}
      </span>
    );
  },
  (before, { lines }) =>
    lines.length === before.lines.length && lines.every((tokens, index) => tokens === before.lines[index]),
);

/**
 * A block of its own, so that typing in one line lays out no other. What is too long for a field to lie on it needn't wrap
 * as fields do.
 */
const CodeLine = memo(function CodeLine({ tokens }: { readonly tokens: readonly CodeToken[] }) {
  return (
    <span className="block">
      {tokens.map(({ content, color }, index) => (
        <span key={index} style={{ color }}>
          {content.length > editableBytes ? drawnText(content) : content}
        </span>
      ))}
      {"\n"}
    </span>
  );
});

/** The text as it was coloured last, which may be an earlier one. */
function useColouredText(
  text: string,
  language: ReturnType<typeof codeLanguageOfName>,
): ColouredText | undefined {
  const [coloured, setColoured] = useState<ColouredText>();
  const hasBegun = useRef(false);
  useEffect(() => {
    if (!language) return undefined;
    let isCurrent = true;
    const colour = async (): Promise<void> => {
      hasBegun.current = true;
      const { colourCode } = await import("./colour-code.ts");
      const lines = await colourCode(text, language, () => isCurrent);
      if (!isCurrent || !lines) return;
      // A long text has tens of thousands of colours. Drawing them mustn't hold up who types on.
      startTransition(() => setColoured((last) => ({ text, lines: keepSameLines(lines, last?.lines) })));
    };
    // Without colours the text is as readable as before.
    const timer = setTimeout(() => void colour().catch(() => {}), hasBegun.current ? typingPauseMs : 0);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [text, language]);
  return language && coloured;
}
