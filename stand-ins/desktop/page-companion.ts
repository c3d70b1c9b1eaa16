import type { PageSettings } from "./page-scripts.ts";
import { type Answered, otherSide, type PermissionQuestion, valuesAcross } from "./page-values.ts";

declare const standIn: Pick<PageSettings, "secret" | "platform">;

const { tell, hear } = otherSide(standIn.secret);
const values = valuesAcross((call) => tell("call-preload", call));
hear("call-page", (call) => values.run(call));
hear("expose", ({ name, api }) =>
  Object.defineProperty(window, name, { value: values.build(api), enumerable: true }),
);

// Told to the browser alone, this gets lost now and then.
if (standIn.platform === "darwin")
  Object.defineProperty(Navigator.prototype, "platform", { get: () => "MacIntel", configurable: true });

// No page opens a window by itself: the app is asked, and denies or opens it.
window.open = (address = "about:blank") => {
  tell("open", String(new URL(address, location.href)));
  return null;
};

let lastQuestion = 0;
const waiting = new Map<number, (answer: Answered) => void>();
hear("answered", (answer) => {
  waiting.get(answer.id)?.(answer);
  waiting.delete(answer.id);
});

// The browser only knows answers that were set before. The framework asks the app, and the Mac, as the page goes.
if (window === top && "mediaDevices" in navigator) {
  const { mediaDevices, permissions } = navigator;
  const record = mediaDevices.getUserMedia.bind(mediaDevices);
  mediaDevices.getUserMedia = async (wanted = {}) => {
    const { isSilent } = await ask(
      "record",
      (["audio", "video"] as const).filter((type) => wanted[type]),
    );
    const stream = await record(wanted);
    if (isSilent) for (const track of stream.getAudioTracks()) track.enabled = false;
    return stream;
  };
  const look = permissions.query.bind(permissions);
  permissions.query = async (wanted) => {
    if ((wanted.name as string) === "microphone") await ask("look", ["audio"]);
    return look(wanted);
  };
}

function ask(
  kind: PermissionQuestion["kind"],
  mediaTypes: PermissionQuestion["mediaTypes"],
): Promise<Answered> {
  const id = (lastQuestion += 1);
  tell("ask", { id, kind, mediaTypes });
  return new Promise((resolve) => waiting.set(id, resolve));
}
