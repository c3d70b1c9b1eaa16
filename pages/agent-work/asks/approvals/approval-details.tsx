import { type ReactNode, useId, useRef, useState } from "react";
import { type Approval, ApprovalCardKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { ExactText } from "~/pages/ui/exact-text.tsx";
import { ShowMore } from "~/pages/ui/show-more.tsx";
import { useOverflow } from "../use-overflow.ts";
import { approvalKindOf } from "./approval-kinds.ts";
import { commandText, installName, installsText, namedInstalls } from "./approval-texts.ts";

interface ApprovalDetailsProps {
  readonly approval: Approval;
  /** The card's question already says what it is about. */
  readonly titled?: boolean;
  /** Why the last decision didn't go through. */
  readonly error?: string | undefined;
}

const ordinaryFolder = "/workspace";

/** Exactly what would be done: as much as people need at a glance, and the rest behind a press. */
export function ApprovalDetails({ approval, titled = false, error }: ApprovalDetailsProps) {
  const [isOpen, setOpen] = useState(false);
  const id = useId();
  const { card } = approval;
  const kind = approvalKindOf(card);
  const isCommand = kind === ApprovalCardKind.COMMAND;
  const isRun = isCommand || kind === ApprovalCardKind.SCRIPT;
  const shown = shownText(approval);
  // Nothing else tells at a glance what a script does.
  const summary = isRun ? (card?.detail.trim() ?? "") : "";
  const action = shown || card?.work ? "" : actionText(approval);
  const folder = card?.cwd.trim() ?? "";
  const isElsewhere = folder !== "" && folder !== ordinaryFolder;
  const { program = "", programTruncated = false } = card?.work ?? {};
  const hasMore = summary || card?.stdin || isElsewhere || program || action;
  const toggle = hasMore && (
    <ShowMore open={isOpen} onOpenChange={setOpen} controls={id} className="shrink-0">
      Details
    </ShowMore>
  );
  return (
    <div className="grid gap-1 text-sm">
      {summary && !titled ? (
        <div className="flex items-start justify-between gap-3">
          <p className="min-w-0 py-1 wrap-anywhere">
            <ExactText>{summary}</ExactText>
          </p>
          {toggle}
        </div>
      ) : (
        <>
          {!summary && shown ? (
            <ClampedCode text={shown} isCommand={isCommand}>
              {toggle}
            </ClampedCode>
          ) : (
            toggle
          )}
        </>
      )}
      {isOpen && (
        <div id={id} className="grid gap-2">
          {summary && shown && <Code text={shown} />}
          {program && <Labelled label="Program" text={programTruncated ? `${program}\n…` : program} />}
          {action && <Code text={action} of={isRun ? "code" : "values"} />}
          {card?.stdin && <Labelled label="Input" text={card.stdin} />}
          {isElsewhere && (
            <p className="text-meta">
              Runs in <ExactText of="values">{folder}</ExactText>
            </p>
          )}
        </div>
      )}
      {isCommand && card && <InstallsList card={card} />}
      {error && <p className="text-danger-fg">This one didn’t go through: {error}</p>}
    </div>
  );
}

function shownText({ card }: Approval): string {
  switch (approvalKindOf(card)) {
    case ApprovalCardKind.SAVE:
    case ApprovalCardKind.REMOVE:
      return card!.files.join("\n");
    case ApprovalCardKind.PACKAGES:
      return card!.packages.join("\n");
    case ApprovalCardKind.COMMAND:
      return commandText(card!);
    default:
      return "";
  }
}

/** The call itself, for what has no words of its own. */
function actionText({ action }: Approval): string {
  const known = Object.entries(action ?? {}).filter(([key, value]) => key !== "tool" && value !== null);
  return known.length > 0 ? JSON.stringify(Object.fromEntries(known), null, 2) : "";
}

const codeLook = "rounded-lg bg-group px-3 py-2 font-mono text-xs wrap-anywhere whitespace-pre-wrap text-fg";

interface CodeProps {
  readonly text: string;
  readonly of?: "code" | "values";
}

function Code({ text, of = "code" }: CodeProps) {
  return (
    <pre className={cn(codeLook, "max-h-48 overflow-y-auto")}>
      <ExactText of={of}>{text}</ExactText>
    </pre>
  );
}

function Labelled({ label, text }: { readonly label: string; readonly text: string }) {
  return (
    <div className="grid gap-1">
      <p className="text-meta">{label}</p>
      <Code text={text} />
    </div>
  );
}

const clampedLines = 3;

interface ClampedCodeProps {
  readonly text: string;
  readonly isCommand: boolean;
  /** Beside the button that shows all of it. */
  readonly children: ReactNode;
}

function ClampedCode({ text, isCommand, children }: ClampedCodeProps) {
  const [isOpen, setOpen] = useState(false);
  const code = useRef<HTMLPreElement>(null);
  const isCut = useOverflow(code, !isOpen);
  const lines = text.split("\n").length;
  return (
    <>
      <div className={codeLook}>
        <pre
          ref={code}
          className={cn("whitespace-pre-wrap", isOpen ? "max-h-48 overflow-y-auto" : "line-clamp-3")}
        >
          <ExactText of={isCommand ? "code" : "words"}>{text}</ExactText>
        </pre>
      </div>
      <div className="flex gap-4">
        {(isCut || isOpen) && (
          <ShowMore open={isOpen} onOpenChange={setOpen}>
            {isOpen ? "Show less" : lines > clampedLines ? `Show all ${lines} lines` : "Show all"}
          </ShowMore>
        )}
        {children}
      </div>
    </>
  );
}

function InstallsList({ card }: { readonly card: NonNullable<Approval["card"]> }) {
  const [isOpen, setOpen] = useState(false);
  const { installs } = card;
  if (installs.length === 0) return null;
  const { rest } = namedInstalls(installs);
  return (
    <>
      <p className="text-fg-secondary">
        <ExactText>{installsText(card)}</ExactText>
      </p>
      {rest > 0 && (
        <ShowMore open={isOpen} onOpenChange={setOpen} className="w-fit">
          {isOpen ? "Hide the packages" : `Show all ${installs.length} packages`}
        </ShowMore>
      )}
      {isOpen && <Code text={installs.map(installName).join("\n")} />}
    </>
  );
}
