import { Skeleton, SkeletonShape, SkeletonText } from "~/pages/ui/skeleton.tsx";

/** The shape of a conversation that is on its way. */
export function ConversationLoading() {
  return (
    <Skeleton label="Loading the conversation" className="flex flex-col gap-6">
      <SkeletonShape shape="bubble" className="ms-auto h-11 w-2/5" />
      <SkeletonText lines={4} />
    </Skeleton>
  );
}
