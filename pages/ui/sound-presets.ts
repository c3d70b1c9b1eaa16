import type { SoundThemeId } from "~/pages/base/sound-setting.ts";
import { air } from "./sounds/air.ts";
import type { SoundPreset } from "./sounds/events.ts";
import { glass } from "./sounds/glass.ts";
import { softKeys } from "./sounds/soft-keys.ts";
import { wood } from "./sounds/wood.ts";

/** What each choice of the sound setting sounds like. */
export const soundThemes: Readonly<Record<SoundThemeId, SoundPreset>> = { air, keys: softKeys, glass, wood };
