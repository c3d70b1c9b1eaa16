import { join } from "node:path";
import { app, Menu, nativeImage, Tray } from "electron";
import type { ThisMacSummary } from "~/src/shared/engine-messages.ts";
import { type TrayActions, trayMenu } from "./tray-menu.ts";

interface TrayLook {
  readonly quiet: boolean;
  readonly badge: string;
  /** Folder of the item's pictures. */
  readonly images: string;
}

interface ThisMacTray {
  readonly show: (mac: ThisMacSummary) => void;
  /** The item stays, and says so. */
  readonly engineGone: () => void;
}

/** The menu-bar item: there while the engine reports this Mac as shown. */
export function thisMacTray(look: TrayLook, actions: TrayActions): ThisMacTray {
  let tray: Tray | undefined;
  let last: ThisMacSummary | undefined;
  const open = () => {
    if (!look.quiet) app.focus({ steal: true });
    actions.open();
  };

  const draw = (restarting: boolean) => {
    if (!last) return;
    if (process.platform !== "darwin" || !last.shown) {
      tray?.destroy();
      tray = undefined;
      return;
    }
    tray ??= create(look);
    tray.setToolTip(restarting ? "Zumo: restarting" : `Zumo: ${last.runtime}`);
    tray.setContextMenu(Menu.buildFromTemplate(trayMenu(last, restarting, { ...actions, open })));
  };

  return {
    show(mac) {
      last = mac;
      draw(false);
    },
    engineGone() {
      if (tray) draw(true);
    },
  };
}

function create({ quiet, badge, images }: TrayLook): Tray {
  if (quiet) return new Tray(nativeImage.createEmpty());
  const image = nativeImage.createFromPath(join(images, "trayTemplate.png"));
  image.setTemplateImage(true);
  const tray = new Tray(image);
  const title = badge || (image.isEmpty() ? "Zumo" : "");
  if (title) tray.setTitle(title);
  return tray;
}
