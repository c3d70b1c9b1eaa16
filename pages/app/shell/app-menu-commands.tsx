import { useQuery } from "@tanstack/react-query";
import { useEffect, useRef, useState } from "react";
import { AppUpdatePhase } from "~/packages/api/gen/zumo/desktop/v1/app_update_pb.ts";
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
import type { OpenMenuDialogs } from "./about/menu-dialogs.tsx";

// Few people open these, and nobody at the start.
const MenuDialogs = loadedLater(async () => (await import("./about/menu-dialogs.tsx")).MenuDialogs);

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

/** Answers the application menu's commands. */
export function AppMenuCommands() {
  const { data: info } = useQuery({ ...appInfoQuery, enabled: isDesktopApp() });
  const install = useToldInstall();
  // Undefined until a dialog is opened for the first time: their code is loaded only then.
  const [dialogs, setDialogs] = useState<OpenMenuDialogs>();
  const open = (dialog: "about" | "feedback") => () =>
    setDialogs((all) => ({ ...all, [dialog]: true, chat: currentShowingChat() }));
  useMenuCommand("app.about", open("about"));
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
  useMenuCommand("help.feedback", open("feedback"));
  return (
    dialogs && (
      <OpenedApart isOpen close={() => setDialogs(undefined)}>
        <MenuDialogs
          {...dialogs}
          info={info}
          onClose={(dialog) => setDialogs({ ...dialogs, [dialog]: false })}
        />
      </OpenedApart>
    )
  );
}
