import { useState } from "react";
import type { AppInfo } from "~/packages/api/gen/zumo/desktop/v1/app_info_pb.ts";
import { useUserId } from "~/pages/base/people.ts";
import { OpenedApart } from "~/pages/ui/opened-apart.tsx";
import { AboutDialog } from "./about-dialog.tsx";
import { FeedbackDialog } from "./feedback-dialog.tsx";

export interface OpenMenuDialogs {
  readonly about?: boolean;
  readonly feedback?: boolean;
  /** The chat that was on screen; empty for none. */
  readonly chat: string;
}

interface MenuDialogsProps extends OpenMenuDialogs {
  readonly info: AppInfo | undefined;
  readonly onClose: (dialog: "about" | "feedback") => void;
}

/** What the application menu opens. */
export function MenuDialogs({ about = false, feedback = false, chat, info, onClose }: MenuDialogsProps) {
  const writer = useWriter();
  const closeAbout = (): void => onClose("about");
  const closeFeedback = (): void => onClose("feedback");
  return (
    <>
      <OpenedApart isOpen={about} close={closeAbout}>
        <AboutDialog open={about} onOpenChange={closeAbout} info={info} />
      </OpenedApart>
      <OpenedApart isOpen={feedback} close={closeFeedback}>
        <FeedbackDialog key={writer} open={feedback} onOpenChange={closeFeedback} info={info} chat={chat} />
      </OpenedApart>
    </>
  );
}

/**
 * Changes as soon as somebody has left, so that nobody finds what another has written. Who only signs in is still the same:
 * they may have been asked to, in order to send it.
 */
function useWriter(): number {
  const userId = useUserId();
  const [writer, setWriter] = useState({ userId, count: 0 });
  if (userId !== writer.userId) setWriter({ userId, count: writer.count + (writer.userId ? 1 : 0) });
  return writer.count;
}
