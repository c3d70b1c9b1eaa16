import { ScheduledIcon } from "~/pages/ui/icons.tsx";

interface ScheduledJob {
  readonly name: string;
  readonly when: string;
  readonly next: string;
}

/** What the list looks like with something in it: no service keeps schedules yet. */
const scheduledSamples: Readonly<Record<string, readonly ScheduledJob[]>> = {
  main: [
    { name: "Morning brief", when: "Every weekday at 8:00", next: "Tomorrow, 8:00" },
    { name: "Tidy my downloads", when: "Fridays at 17:00", next: "Friday, 17:00" },
  ],
  sp1: [
    { name: "Weekly campaign numbers", when: "Mondays at 9:00", next: "Monday, 9:00" },
    { name: "Ad spend check", when: "Every day at 18:00", next: "Today, 18:00" },
  ],
  sp2: [{ name: "Draft refund replies", when: "Every weekday at 9:30", next: "Tomorrow, 9:30" }],
};

/** What is planned in a Space, or in the main chat. */
export function ScheduledList({ spaceId = "main" }: { readonly spaceId?: string }) {
  const jobs = scheduledSamples[spaceId] ?? [];
  if (!jobs.length) return <p className="p-6 text-center text-sm text-fg-tertiary">Nothing scheduled yet.</p>;
  return (
    <ul className="flex w-full flex-col gap-1 p-3">
      {jobs.map(({ name, when, next }) => (
        <li key={name} className="flex items-center gap-3 rounded-lg p-2">
          <span className="grid size-9 shrink-0 place-items-center rounded-lg bg-fill text-fg-secondary">
            <ScheduledIcon aria-hidden className="size-4" />
          </span>
          <span className="min-w-0 flex-1">
            <span className="block truncate text-sm font-medium">{name}</span>
            <span className="block truncate text-xs text-fg-secondary">{when}</span>
          </span>
          <span className="shrink-0 text-xs text-fg-tertiary">Next: {next}</span>
        </li>
      ))}
    </ul>
  );
}
