import { cardVariants } from "~/pages/ui/card-variants.ts";
import { Skeleton, SkeletonRows, SkeletonShape } from "~/pages/ui/skeleton.tsx";

/** While it is not known yet what a page manages. */
export function SettingsLoading() {
  return (
    <Skeleton label="Loading settings">
      <SkeletonShape shape="title" className="mb-8" />
      <div className={cardVariants({ surface: "flat", padding: "none" })}>
        <SkeletonRows count={3} size="card" />
      </div>
    </Skeleton>
  );
}
