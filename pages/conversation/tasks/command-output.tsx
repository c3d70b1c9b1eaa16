import { type ReactNode, useLayoutEffect, useRef, useState } from "react";
import { cleanProcessOutput } from "~/pages/threads/processes/process-output.ts";
import { type ProcessResult, splitAtOmitted } from "~/pages/threads/processes/process-result.ts";
import { type ProcessPlace, useProcessOutput } from "~/pages/threads/processes/use-process-output.ts";

const keptCharacters = 16_384;
const bottomReachPx = 24;

interface LiveOutput {
  readonly text: string;
  /** Up to where the output was received. */
  readonly end: bigint;
  readonly status: string;
}

interface LiveCommandOutputProps extends ProcessPlace {
  readonly over: boolean;
  readonly onEnd: () => void;
}

/** What a command writes while it runs. */
export function LiveCommandOutput({ over, onEnd, ...place }: LiveCommandOutputProps) {
  const [{ text, status }, setOutput] = useState<LiveOutput>({ text: "", end: 0n, status: "" });
  const tell = (next: string) => setOutput((before) => ({ ...before, status: next }));
  useProcessOutput(place, {
    output: (chunk) => {
      setOutput((before) => {
        const isGap = before.end > 0n && chunk.offset > before.end;
        return {
          text: `${before.text}${isGap ? "\n…\n" : ""}${chunk.text}`.slice(-keptCharacters),
          end: chunk.endOffset > before.end ? chunk.endOffset : before.end,
          status: "",
        };
      });
      if (chunk.ended) onEnd();
    },
    retrying: () => tell("Reconnecting…"),
    rejected: () => tell("This command’s output isn’t available."),
  });
  if (!text) return <OutputStatus>{status || (over ? "No output" : "No output yet")}</OutputStatus>;
  return (
    <>
      <OutputBox text={cleanProcessOutput(text)} />
      {status && <OutputStatus>{status}</OutputStatus>}
    </>
  );
}

/** What was kept of a command's output. */
export function FinishedCommandOutput({ result }: { readonly result: ProcessResult | undefined }) {
  if (!result?.output) return <OutputStatus>No output</OutputStatus>;
  const cut = splitAtOmitted(result);
  if (!cut) return <OutputBox text={cleanProcessOutput(result.output)} />;
  return (
    <OutputBox text={cleanProcessOutput(cut.before)} after={cleanProcessOutput(cut.after)}>
      <span className="my-2 flex items-center gap-3 font-sans text-fg-tertiary before:flex-1 before:border-t before:border-dashed before:border-line-strong after:flex-1 after:border-t after:border-dashed after:border-line-strong">
        <span className="text-center">{cut.omitted}</span>
      </span>
    </OutputBox>
  );
}

function OutputStatus({ children }: { readonly children: ReactNode }) {
  return <p className="text-meta">{children}</p>;
}

interface OutputBoxProps {
  readonly text: string;
  readonly children?: ReactNode;
  readonly after?: string;
}

/** Shows the end of an output, until the person scrolls away from it. */
function OutputBox({ text, children, after = "" }: OutputBoxProps) {
  const box = useRef<HTMLPreElement>(null);
  const isAtEnd = useRef(true);
  useLayoutEffect(() => {
    if (isAtEnd.current) box.current!.scrollTop = box.current!.scrollHeight;
  });
  return (
    <pre
      ref={box}
      // A region that scrolls has to be reachable by keyboard.
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex
      tabIndex={0}
      aria-label="Output"
      onScroll={({ currentTarget: { scrollTop, scrollHeight, clientHeight } }) => {
        isAtEnd.current = scrollHeight - scrollTop - clientHeight <= bottomReachPx;
      }}
      className="max-h-60 overflow-y-auto overscroll-contain rounded-lg bg-fill px-3 py-2 font-mono text-xs wrap-anywhere whitespace-pre-wrap"
    >
      {text}
      {children}
      {after}
    </pre>
  );
}
