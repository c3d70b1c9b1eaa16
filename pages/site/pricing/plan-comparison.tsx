import { type ReactNode, useEffect, useRef, useState } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { CheckIcon, iconSize } from "~/pages/ui/icons.tsx";
import { creditExamples, formatCredits } from "~/pages/ui/money.ts";
import { useScrollRoom } from "~/pages/ui/use-scroll-room.ts";
import { SectionTitle } from "../pieces/headings.tsx";
import { fixedPlans, formatWholeDollars, maxPlan, type MaxPlanSize } from "./prices.ts";

/** Whether a plan has it, or how much of it. */
type Cell = boolean | string;
type Row = readonly [name: string, free: Cell, starter: Cell, pro: Cell, max: Cell];

interface PlanComparisonProps {
  readonly size: MaxPlanSize;
  readonly sizeControl: ReactNode;
}

/** Every difference between the plans, line by line. */
export function PlanComparison({ size, sizeControl }: PlanComparisonProps) {
  const marker = useRef<HTMLDivElement>(null);
  const isPinned = useScrolledPast(marker);
  const [strip, setStrip] = useState<HTMLElement | null>(null);
  const [, hasAfter] = useScrollRoom(strip);
  const plans = [
    { name: "Free", price: "$0" },
    { name: "Starter", price: monthly(fixedPlans.starter) },
    { name: "Pro", price: monthly(fixedPlans.pro) },
    { name: "Max", price: monthly(maxPlan(size)), control: sizeControl },
  ];
  return (
    <section aria-labelledby="compare-plans" data-pinned={isPinned || undefined} className="group/plans">
      <SectionTitle id="compare-plans" text="Compare plans" className="mb-6" />
      <div ref={marker} />
      {/* A table that scrolls sideways has a scroll area of its own, which would hold back its sticky header. */}
      <div ref={setStrip} className={cn("max-lg:overflow-x-auto", hasAfter && "mask-r-from-85%")}>
        <table className="w-full min-w-190 table-fixed border-separate border-spacing-0 text-start text-sm">
          <thead>
            <tr className="*:bg-canvas *:py-4 lg:*:sticky lg:*:top-0 lg:*:z-1 lg:group-data-pinned/plans:*:border-b">
              <td className={cn("w-1/4 max-sm:w-36", stickyName)} />
              {plans.map(({ name, price, control }) => (
                <th key={name} scope="col" className="px-3 text-start align-top font-normal">
                  <div className="grid grid-cols-[1fr_auto] items-center gap-x-2">
                    <span className="flex min-h-8 items-center text-xl font-semibold">{name}</span>
                    <span className="col-span-2 text-fg-secondary">{price}</span>
                    {/* Where it has no room beside the name, it leaves the price on the line of the others. */}
                    <span className="max-lg:col-span-2 max-lg:mt-1 lg:col-start-2 lg:row-start-1">
                      {control}
                    </span>
                  </div>
                </th>
              ))}
            </tr>
          </thead>
          {comparedGroups(size).map(({ title, rows }) => (
            <tbody key={title}>
              <tr>
                <th
                  scope="colgroup"
                  colSpan={5}
                  className="border-b border-line pt-10 pb-3 text-start text-base font-semibold"
                >
                  <span className="sticky start-0">{title}</span>
                </th>
              </tr>
              {rows.map(([name, ...cells]) => (
                <tr key={name} className="*:border-b *:border-line-subtle *:py-3 *:align-top">
                  <th scope="row" className={cn("pe-3 text-start font-normal text-fg-secondary", stickyName)}>
                    {name}
                  </th>
                  {cells.map((cell, index) => (
                    <td key={plans[index]!.name} className="px-3 whitespace-pre-line">
                      <CellValue value={cell} />
                    </td>
                  ))}
                </tr>
              ))}
            </tbody>
          ))}
        </table>
      </div>
    </section>
  );
}

function monthly({ dollars }: { readonly dollars: number }): string {
  return `${formatWholeDollars(dollars)} a month`;
}

const stickyName = "max-lg:sticky max-lg:start-0 max-lg:bg-canvas";

function CellValue({ value }: { readonly value: Cell }) {
  if (typeof value === "string") return value;
  return value ? (
    <CheckIcon size={iconSize.md} className="h-lh" role="img" aria-label="Included" />
  ) : (
    <span role="img" aria-label="Not included" className="text-fg-tertiary">
      —
    </span>
  );
}

/** True once the element has left the window at its top. */
function useScrolledPast(element: { readonly current: Element | null }): boolean {
  const [isPast, setPast] = useState(false);
  useEffect(() => {
    if (!element.current) return undefined;
    // Below the window counts as seen: a jump from there to beyond the top is noticed, too.
    const observer = new IntersectionObserver(
      (entries) => setPast(entries.at(-1)?.isIntersecting === false),
      { rootMargin: "0px 0px 100000px" },
    );
    observer.observe(element.current);
    return () => observer.disconnect();
  }, [element]);
  return isPast;
}

function comparedGroups(
  size: MaxPlanSize,
): readonly { readonly title: string; readonly rows: readonly Row[] }[] {
  const { free, starter, pro } = fixedPlans;
  const max = maxPlan(size);
  const examples = (credits: bigint) => creditExamples(credits).join("\n");
  return [
    {
      title: "Usage",
      rows: [
        [
          "Monthly usage",
          `${formatCredits(free.credits)}, once`,
          formatCredits(starter.credits),
          formatCredits(pro.credits),
          formatCredits(max.credits),
        ],
        [
          "Roughly enough for",
          examples(free.credits),
          examples(starter.credits),
          examples(pro.credits),
          examples(max.credits),
        ],
        ["Buy extra credits", false, true, true, true],
        ["Extra credits last", false, "A year", "A year", "A year"],
      ],
    },
    {
      title: "Agents",
      rows: [
        ["Models", "Every model", "Every model", "Every model", "Every model"],
        ["Early access to new models", false, false, false, true],
        ["Images, video and audio", true, true, true, true],
        ["Your own Claude Code or Codex", true, true, true, true],
      ],
    },
    {
      title: "Computers and storage",
      rows: [
        [
          "Cloud computers",
          false,
          String(starter.resources.computers),
          String(pro.resources.computers),
          String(max.resources.computers),
        ],
        ["Cloud GPUs", false, false, String(pro.resources.gpus), String(max.resources.gpus)],
        ["Priority at busy times", false, false, false, true],
        [
          "Cloud storage",
          free.resources.storage,
          starter.resources.storage,
          pro.resources.storage,
          max.resources.storage,
        ],
      ],
    },
    {
      title: "Team and support",
      rows: [
        ["Members", "Up to 15", "Up to 15", "Up to 15", "Up to 15"],
        ["Support", false, "Email", "Priority", "Priority"],
      ],
    },
  ];
}
