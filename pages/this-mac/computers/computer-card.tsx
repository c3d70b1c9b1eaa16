/*
 * Lays out a computer, or a size of computer, as a card: icon, name and badge, details, status and
 * action in a row that wraps, and any further content below. It holds no state; callers fill the
 * slots and leave out what they don't need. The skeleton repeats the card's padding, gap and icon
 * size, so that little moves when the real card takes its place.
 */
import type { ReactNode, Ref } from "react";
import { ComputerForm } from "~/packages/api/gen/zumo/compute/v1/node_pb.ts";
import { ComputerIcon, iconSize, LaptopComputerIcon, MiniComputerIcon } from "~/pages/ui/icons.tsx";
import { SkeletonShape } from "~/pages/ui/skeleton.tsx";

interface ComputerCardProps {
  /**
   * A card with a ref also gets a tab index of -1, so that code can move the focus to it while the
   * Tab key passes it by.
   */
  readonly ref?: Ref<HTMLElement>;
  /** Names the card where it is a section of its own. */
  readonly label?: string;
  /** It runs in the cloud. */
  readonly remote?: boolean;
  readonly form?: ComputerForm | undefined;
  readonly name: string;
  readonly badge?: ReactNode;
  /**
   * Anything falsy, such as the empty string of a line without facts, leaves out the paragraph
   * together with its margin.
   */
  readonly details?: ReactNode;
  readonly status?: ReactNode;
  readonly action?: ReactNode;
  readonly children?: ReactNode;
}

/** One computer in a list of them. */
export function ComputerCard({
  ref,
  label,
  remote = false,
  form,
  name,
  badge,
  details,
  status,
  action,
  children,
}: ComputerCardProps) {
  // A section with a name is a region that assistive technology can list. Only undefined picks the
  // article, so an empty label would still make a section.
  const Card = label === undefined ? "article" : "section";
  return (
    <Card ref={ref} aria-label={label} tabIndex={ref ? -1 : undefined} className="p-4 text-sm">
      <div className="flex flex-wrap items-center gap-x-3 gap-y-2">
        <IconTile>{computerIcon(remote, form)}</IconTile>
        <div className="min-w-0 flex-1">
          <div className="flex min-w-0 items-center gap-2">
            <h3 className="truncate text-row-title" title={name}>
              {name}
            </h3>
            {badge}
          </div>
          {!!details && <p className="mt-1 text-meta wrap-anywhere">{details}</p>}
        </div>
        {!!status && (
          <div className="max-w-1/2 shrink-0 text-fg-secondary drawer:order-1 drawer:max-w-none drawer:basis-full drawer:ps-13">
            {status}
          </div>
        )}
        {action}
      </div>
      {children}
    </Card>
  );
}

/** Stands where a computer will be. */
export function ComputerRowSkeleton() {
  // Hidden from assistive technology, so whoever shows it has to announce the loading in another
  // way.
  return (
    <div aria-hidden className="flex items-center gap-3 p-4">
      <SkeletonShape shape="tile" className="size-10 shrink-0" />
      <div className="grid min-w-0 flex-1 gap-3">
        <SkeletonShape className="w-32 max-w-1/2" />
        <SkeletonShape className="h-2 w-56 max-w-3/4" />
      </div>
    </div>
  );
}

function IconTile({ children }: { readonly children: ReactNode }) {
  return (
    <span className="grid size-10 shrink-0 place-items-center rounded-lg bg-fill text-fg-secondary">
      {children}
    </span>
  );
}

/**
 * Remote is tested first, so a cloud computer gets the laptop icon whatever its form. A local one
 * with an unknown or missing form gets the general icon.
 */
function computerIcon(remote: boolean, form: ComputerForm | undefined) {
  if (remote || form === ComputerForm.LAPTOP) return <LaptopComputerIcon size={iconSize.lg} />;
  return form === ComputerForm.MINI ? (
    <MiniComputerIcon size={iconSize.lg} />
  ) : (
    <ComputerIcon size={iconSize.lg} />
  );
}
