import { useQuery } from "@tanstack/react-query";
import { useEffect, useRef, useState } from "react";
import { AppUpdatePhase } from "~/packages/api/gen/zumo/desktop/v1/app_update_pb.ts";
import { useUserId } from "~/pages/base/people.ts";
import { useMenuCommand } from "~/pages/base/shortcuts/dispatch.ts";
import { currentShowingChat } from "~/pages/platform/adapter.ts";
import { isDesktopApp } from "~/pages/platform/surface.ts";
import { loadedLater } from "~/pages/ui/loaded-later.tsx";
import { OpenedApart } from "~/pages/ui/opened-apart.tsx";
import { toast } from "~/pages/ui/toast.tsx";
import { firstAppUpdate } from "../update/app-update.ts";
import { checkForUpdates, installingText } from "../update/check-for-updates.ts";
import { useAppUpdate } from "../update/use-app-update.ts";
import { appInfoQuery } from "./about/app-info.ts";

// Few people open these, and nobody at the start.
const AboutDialog = loadedLater(async () => (await import("./about/about-dialog.tsx")).AboutDialog);
const FeedbackDialog = loadedLater(async () => (await import("./about/feedback-dialog.tsx")).FeedbackDialog);

/** Installs the update, and tells of a failure here, too: its button may be hidden with the sidebar. */
function useToldInstall(): () => void {
  const { update, failed, install } = useAppUpdate();
  const isRestarting = update?.restarting ?? false;
  const isAsked = useRef(false);
  useEffect(() => {
    if (isAsked.current && failed) toast.error(failed);
    // While the app restarts, a cover over the whole window says how it goes.
    if (failed || isRestarting) isAsked.current = false;
  }, [failed, isRestarting]);
  return () => {
    isAsked.current = true;
    install();
  };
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

/** Answers the application menu's commands. */
export function AppMenuCommands() {
  const { data: info } = useQuery({ ...appInfoQuery, enabled: isDesktopApp() });
  const install = useToldInstall();
  const writer = useWriter();
  // Undefined until a dialog is opened for the first time: its code is loaded only then.
  const [isAboutOpen, setAboutOpen] = useState<boolean>();
  const [isFeedbackOpen, setFeedbackOpen] = useState<boolean>();
  const [chat, setChat] = useState("");
  useMenuCommand("app.about", () => setAboutOpen(true));
  const update = async (): Promise<void> => {
    const name = info?.name ?? "Zumo";
    // The command may have opened this window, which then has to ask first how the update stands.
    const known = await firstAppUpdate();
    if (known?.phase === AppUpdatePhase.READY) {
      install();
      toast(installingText(name, known.version));
    } else await checkForUpdates(name);
  };
  useMenuCommand("app.update", () => void update());
  useMenuCommand("help.feedback", () => {
    setChat(currentShowingChat());
    setFeedbackOpen(true);
  });
  return (
    <>
      {isAboutOpen !== undefined && (
        <OpenedApart item={String(isAboutOpen)} close={() => setAboutOpen(undefined)}>
          <AboutDialog open={isAboutOpen} onOpenChange={setAboutOpen} info={info} />
        </OpenedApart>
      )}
      {isFeedbackOpen !== undefined && (
        <OpenedApart item={String(isFeedbackOpen)} close={() => setFeedbackOpen(undefined)}>
          <FeedbackDialog
            key={writer}
            open={isFeedbackOpen}
            onOpenChange={setFeedbackOpen}
            info={info}
            chat={chat}
          />
        </OpenedApart>
      )}
    </>
  );
}
