import { Meter } from "@base-ui/react/meter";
import type { ReactNode } from "react";
import { cardVariants } from "./card-variants.ts";
import { cn } from "./class-names.ts";

interface SettingsSectionProps {
  readonly title?: ReactNode;
  readonly badge?: ReactNode;
  readonly action?: ReactNode;
  /** Leaves out the card around the content. */
  readonly flat?: boolean;
  readonly children: ReactNode;
}

export function SettingsSection({ title, badge, action, flat = false, children }: SettingsSectionProps) {
  return (
    <section className="mt-8">
      {(title !== undefined || action !== undefined) && (
        <header className="mb-3 flex min-h-(--row-height) flex-wrap items-center justify-between gap-x-4 gap-y-2">
          <div className="flex min-w-0 items-center gap-2">
            {title !== undefined && <h2 className="min-w-0 text-section wrap-anywhere">{title}</h2>}
            {badge}
          </div>
          {action}
        </header>
      )}
      {flat ? children : <SettingsCard>{children}</SettingsCard>}
    </section>
  );
}

/** A list of rows in a card, with lines between them. */
export function SettingsCard({ children }: { readonly children: ReactNode }) {
  return (
    <div
      className={cn(
        cardVariants({ surface: "flat", padding: "none" }),
        "*:border-line-subtle [&>*:not(:last-child)]:border-b",
      )}
    >
      {children}
    </div>
  );
}

interface SettingsFieldProps {
  readonly title: ReactNode;
  readonly hint?: ReactNode;
  /** The control that changes it. */
  readonly children?: ReactNode;
}

export function SettingsField({ title, hint, children }: SettingsFieldProps) {
  return (
    <div data-row className="flex flex-wrap items-center gap-4 p-4">
      <div className="min-w-0 flex-[1_1_192px]">
        <div className="text-row-title wrap-break-word">{title}</div>
        {hint !== undefined && <div className="mt-1 text-meta wrap-anywhere">{hint}</div>}
      </div>
      <div className="ms-auto flex max-w-full flex-wrap items-center justify-end gap-2 max-sm:has-[input:not([type=checkbox],[type=file]),textarea]:w-full">
        {children}
      </div>
    </div>
  );
}

interface UsageMeterProps {
  /** From 0 to 100. */
  readonly value: number;
  readonly label: string;
  readonly warning?: boolean;
}

export function UsageMeter({ value, label, warning = false }: UsageMeterProps) {
  return (
    <Meter.Root aria-label={label} value={Math.min(100, Math.max(0, value))} className="w-full">
      <Meter.Track className="h-1.5 w-full overflow-hidden rounded-full bg-fill-strong">
        <Meter.Indicator
          className={cn(
            "h-full rounded-full transition-[width] duration-slow",
            warning ? "bg-warning" : "bg-inverse",
          )}
        />
      </Meter.Track>
    </Meter.Root>
  );
}
