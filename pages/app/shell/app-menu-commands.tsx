import { useQuery } from "@tanstack/react-query";
import { useState } from "react";
import { AppUpdatePhase } from "~/packages/api/gen/zumo/desktop/v1/app_update_pb.ts";
import { useUserId } from "~/pages/base/people.ts";
import { useMenuCommand } from "~/pages/base/shortcuts/dispatch.ts";
import { currentShowingChat } from "~/pages/platform/adapter.ts";
import { isDesktopApp } from "~/pages/platform/surface.ts";
import { checkForUpdates } from "../update/check-for-updates.ts";
import { useAppUpdate } from "../update/use-app-update.ts";
import { AboutDialog } from "./about/about-dialog.tsx";
import { appInfoQuery } from "./about/app-info.ts";
import { FeedbackDialog } from "./about/feedback-dialog.tsx";

/** Answers the application menu's commands. */
export function AppMenuCommands() {
  const { data: info } = useQuery({ ...appInfoQuery, enabled: isDesktopApp() });
  const { phase, install } = useAppUpdate();
  const userId = useUserId();
  const [isAboutOpen, setAboutOpen] = useState(false);
  const [isFeedbackOpen, setFeedbackOpen] = useState(false);
  const [chat, setChat] = useState("");
  useMenuCommand("app.about", () => setAboutOpen(true));
  useMenuCommand("app.update", () => {
    if (phase === AppUpdatePhase.READY) install();
    else void checkForUpdates(info?.name ?? "Zumo");
  });
  useMenuCommand("help.feedback", () => {
    setChat(currentShowingChat());
    setFeedbackOpen(true);
  });
  return (
    <>
      <AboutDialog open={isAboutOpen} onOpenChange={setAboutOpen} info={info} />
      {/* What one person has written is nothing for the next. */}
      <FeedbackDialog
        key={userId}
        open={isFeedbackOpen}
        onOpenChange={setFeedbackOpen}
        info={info}
        chat={chat}
      />
    </>
  );
}
