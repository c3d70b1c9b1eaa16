import { useCallback, useSyncExternalStore } from "react";
import { localKeys, pageEvents } from "./storage-keys.ts";
import { readStored, writeStored } from "./storage.ts";

/** The sound presets, in the order in which the setting offers them. */
export const soundThemeIds = ["air", "keys", "glass", "wood"] as const;
export type SoundThemeId = (typeof soundThemeIds)[number];
export type SoundTheme = SoundThemeId | "off";

export function storedSoundTheme(): SoundTheme {
  const stored = readStored("local", localKeys.sounds);
  return stored === "off" ? stored : (soundThemeIds.find((id) => id === stored) ?? "air");
}

/** The person's choice, followed through every window of the app. */
export function useSoundTheme(): readonly [theme: SoundTheme, setTheme: (theme: SoundTheme) => void] {
  const theme = useSyncExternalStore(listenToSoundTheme, storedSoundTheme, () => "air" as const);
  const setTheme = useCallback((next: SoundTheme) => {
    writeStored("local", localKeys.sounds, next);
    window.dispatchEvent(new Event(pageEvents.soundsChange));
  }, []);
  return [theme, setTheme];
}

function listenToSoundTheme(listener: () => void): () => void {
  const onStorage = ({ key }: StorageEvent) => {
    if (key === localKeys.sounds || key === null) listener();
  };
  window.addEventListener(pageEvents.soundsChange, listener);
  window.addEventListener("storage", onStorage);
  return () => {
    window.removeEventListener(pageEvents.soundsChange, listener);
    window.removeEventListener("storage", onStorage);
  };
}

/** The page's one audio context, which runs only while something holds it. */
interface SharedAudio {
  /** Opens the context on first need; with `create` false only tells whether there is one. */
  readonly get: (create?: boolean) => AudioContext | undefined;
  /** Counts one more user. The returned function takes it back, once. */
  readonly hold: () => () => void;
}

export function shareAudio(open: () => AudioContext | undefined): SharedAudio {
  let context: AudioContext | undefined;
  let holders = 0;

  const rest = async (running: AudioContext) => {
    try {
      await running.suspend();
      // A new sound may have asked for the context while it was being suspended.
      if (holders > 0) await running.resume();
    } catch {
      // A context that can't be suspended keeps running.
    }
  };

  return {
    get(create = true) {
      if (create) context ??= open();
      return context;
    },
    hold() {
      let isHeld = true;
      holders += 1;
      return () => {
        if (!isHeld) return;
        isHeld = false;
        holders -= 1;
        if (holders === 0 && context?.state === "running") void rest(context);
      };
    },
  };
}

const shared = shareAudio(() => (typeof AudioContext === "undefined" ? undefined : new AudioContext()));

export function getAudioContext(create = true): AudioContext | undefined {
  return shared.get(create);
}

export function holdAudio(): () => void {
  return shared.hold();
}
