/*
 * Draws an invitation in one of two shapes and leaves the answering to the caller, whose buttons
 * arrive as `children`. `InvitationCard` takes `alone` out of the props and hands on the rest, to
 * a large centred card or to a compact row. Each shape reads only a part of them: the large one
 * shows `help` and passes over `tag`, `greyed` and `dismiss`, and the row does the reverse.
 */
import type { ReactNode } from "react";
import { Avatar } from "~/pages/ui/avatar.tsx";
import { Card } from "~/pages/ui/card.tsx";
import { Chip } from "~/pages/ui/chip.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { CloseButton } from "~/pages/ui/icon-button.tsx";

interface Props {
  /** One large card in the middle of the page, in place of a row in a list. */
  readonly alone?: boolean;
  readonly organization: string;
  readonly tag?: string | undefined;
  /**
   * Comes without a full stop: the large card adds one, and the row shows the line bare.
   */
  readonly line: string;
  readonly help?: string | undefined;
  readonly expiry?: string | undefined;
  /**
   * Dims the picture and the name only. The tag, the texts and the buttons keep their strength,
   * and nothing is disabled by it.
   */
  readonly greyed?: boolean;
  /**
   * Adds a close button after the answers, with `label` as its name.
   */
  readonly dismiss?: { readonly label: string; readonly action: () => void } | undefined;
  readonly children?: ReactNode;
}

/** Who invites the person, to what, and what they can answer. */
export function InvitationCard({ alone = false, ...invitation }: Props) {
  return alone ? <LargeCard {...invitation} /> : <RowCard {...invitation} />;
}

function LargeCard({ organization, line, help, expiry, children }: Props) {
  return (
    <Card className="flex flex-col items-center gap-4 p-8 text-center">
      <span className="scale-125 py-1">
        <Avatar name={organization} />
      </span>
      <div className="flex flex-col gap-1">
        <h2 className="text-xl font-semibold wrap-anywhere">{organization}</h2>
        <p className="text-sm text-balance text-fg-secondary">{line}.</p>
        {help && <p className="text-sm text-balance text-fg-secondary">{help}</p>}
      </div>
      <div className="flex flex-wrap justify-center gap-2">{children}</div>
      {expiry && <p className="text-meta">{expiry}</p>}
    </Card>
  );
}

function RowCard({ organization, tag, line, expiry, greyed, dismiss, children }: Props) {
  const dimmed = cn(greyed && "opacity-50");
  return (
    <Card padding="sm" className="flex flex-wrap items-center gap-3">
      <span className={dimmed}>
        <Avatar name={organization} />
      </span>
      <div className="min-w-40 flex-1">
        <p className="flex items-center gap-2">
          <span className={cn("truncate text-row-title", dimmed)}>{organization}</span>
          {tag && <Chip>{tag}</Chip>}
        </p>
        <p className="text-xs text-fg-secondary">{line}</p>
        {expiry && <p className="text-meta">{expiry}</p>}
      </div>
      <div className="flex items-center gap-2">
        {children}
        {dismiss && <CloseButton label={dismiss.label} size="sm" onClick={dismiss.action} />}
      </div>
    </Card>
  );
}
