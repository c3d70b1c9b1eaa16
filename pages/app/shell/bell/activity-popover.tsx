import { useNavigate } from "@tanstack/react-router";
import { useCallback, useEffect, useRef, useState } from "react";
import {
  type Notification,
  NotificationState,
} from "~/packages/api/gen/zumo/notification/v1/notification_pb.ts";
import { notificationClient } from "~/pages/api/clients/notification.ts";
import { useLive } from "~/pages/threads/live-value.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { EmptyState } from "~/pages/ui/empty-state.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { NotificationIcon } from "~/pages/ui/icons.tsx";
import { Popover, PopoverContent, PopoverTrigger } from "~/pages/ui/popover.tsx";
import { listRowVariants } from "~/pages/ui/rows.tsx";
import { Skeleton, SkeletonRows } from "~/pages/ui/skeleton.tsx";
import { activityValue } from "./activity-feed.ts";
import { activitySections, isOpen, notificationDate, notificationTimeLabel } from "./activity-list.ts";

/** The person's notifications, behind a bell. */
export function ActivityPopover() {
  const [isShown, setShown] = useState(false);
  const needsYou = useLive(activityValue, ({ counts }) => counts?.needsYou ?? 0);
  return (
    <Popover open={isShown} onOpenChange={(next) => setShown(next)}>
      <PopoverTrigger
        render={
          <IconButton label={triggerLabel(needsYou)}>
            <NotificationIcon />
            {needsYou > 0 && <span className="absolute end-1.5 top-1.5 size-2 rounded-full bg-warning" />}
          </IconButton>
        }
      />
      <PopoverContent label="Activity" className="sm:w-88">
        <h2 className="px-2 pt-2 pb-1 text-section">Activity</h2>
        <ActivityList onChoose={() => setShown(false)} />
      </PopoverContent>
    </Popover>
  );
}

function triggerLabel(needsYou: number): string {
  if (needsYou === 0) return "Activity";
  return `Activity, ${needsYou} ${needsYou === 1 ? "needs" : "need"} you`;
}

function ActivityList({ onChoose }: { readonly onChoose: () => void }) {
  const { byId, loaded, error } = useLive(activityValue);
  const navigate = useNavigate();
  const showSeen = useSeenOnScreen(byId);
  const sections = activitySections(byId);
  const open = (notification: Notification) => {
    onChoose();
    void notificationClient.markRead({ ids: [notification.id] }).catch(() => {});
    const { link, kind } = notification;
    if (link) void navigate({ to: "/open", search: { link }, state: { ownLink: true } });
    else if (kind === "invitation" && isOpen(notification))
      void navigate({ to: "/workspaces", search: { choose: true } });
  };
  return (
    <>
      {error && <ErrorNotice className="px-2 py-1.5">{error}</ErrorNotice>}
      {!loaded && !error && (
        <Skeleton label="Loading your activity">
          <SkeletonRows count={4} />
        </Skeleton>
      )}
      {loaded && sections.length === 0 && <EmptyState icon={NotificationIcon} title="No notifications" />}
      {loaded &&
        sections.map(({ title, notifications }) => (
          <section key={title} aria-label={title}>
            <h3 className="px-2 pt-3 pb-1 text-group-label">{title}</h3>
            {notifications.map((notification) => (
              <NotificationRow
                key={notification.id}
                notification={notification}
                onOpen={open}
                onSeen={showSeen}
              />
            ))}
          </section>
        ))}
    </>
  );
}

interface NotificationRowProps {
  readonly notification: Notification;
  readonly onOpen: (notification: Notification) => void;
  readonly onSeen: (id: string) => void;
}

function NotificationRow({ notification, onOpen, onSeen }: NotificationRowProps) {
  const { id, title, body, badge } = notification;
  const row = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    if (!row.current) return undefined;
    const observer = new IntersectionObserver((entries) => {
      if (entries.some(({ isIntersecting }) => isIntersecting)) onSeen(id);
    });
    observer.observe(row.current);
    return () => observer.disconnect();
  }, [id, onSeen]);
  const date = notificationDate(notification);
  return (
    <button
      ref={row}
      type="button"
      onClick={() => onOpen(notification)}
      className={cn(listRowVariants({ twoLine: true }), "items-start")}
    >
      <span
        className={cn(
          "mt-1.5 size-2 shrink-0 rounded-full",
          isOpen(notification) && (badge ? "bg-warning" : "bg-accent"),
        )}
      />
      <span className="min-w-0 flex-1">
        <span className={cn("block truncate text-row-title", !isOpen(notification) && "text-fg-secondary")}>
          {title}
        </span>
        <span className="line-clamp-2 text-xs wrap-anywhere text-fg-secondary">{body}</span>
      </span>
      <time dateTime={date.toISOString()} className="mt-0.5 shrink-0 text-meta">
        {notificationTimeLabel(date)}
      </time>
    </button>
  );
}

const quietMs = 500;
const mostIds = 500;

/** Tells the service, in batches, of what the person has had before their eyes. */
function useSeenOnScreen(byId: ReadonlyMap<string, Notification>): (id: string) => void {
  const [seen, setSeen] = useState<ReadonlySet<string>>(new Set());
  const unread = [...seen].filter((id) => byId.get(id)?.state === NotificationState.UNREAD).join(" ");
  useEffect(() => {
    if (!unread) return undefined;
    const timer = setTimeout(() => {
      const ids = unread.split(" ");
      for (let start = 0; start < ids.length; start += mostIds)
        notificationClient.markSeen({ ids: ids.slice(start, start + mostIds) }).catch(() => {});
    }, quietMs);
    return () => clearTimeout(timer);
  }, [unread]);
  return useCallback(
    (id) => setSeen((current) => (current.has(id) ? current : new Set(current).add(id))),
    [],
  );
}
