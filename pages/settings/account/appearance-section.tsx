/*
 * Lets the person pick a color mode and, where sounds are offered, a sound theme. The choices for
 * both controls are built once at module level; the current values and their setters come from
 * useTheme and useSoundTheme, and a change goes straight to the setter.
 */
import { soundThemeIds, useSoundTheme } from "~/pages/base/sound-setting.ts";
import { useTheme } from "~/pages/base/theme.ts";
import { ComputerIcon, DarkIcon, LightIcon } from "~/pages/ui/icons.tsx";
import { SegmentedControl } from "~/pages/ui/segmented.tsx";
import { SettingsField, SettingsSection } from "~/pages/ui/settings-rows.tsx";
import { soundThemes } from "~/pages/ui/sound-presets.ts";
import { playUiSound } from "~/pages/ui/sound.ts";

const colorModes = [
  { value: "light", name: "Light", icon: LightIcon },
  { value: "dark", name: "Dark", icon: DarkIcon },
  { value: "system", name: "System", icon: ComputerIcon },
] as const;

/**
 * The icon is renamed to a capitalized Icon because JSX takes a lowercase tag for an HTML element.
 */
const colorModeItems = colorModes.map(({ value, name, icon: Icon }) => ({
  value,
  label: (
    <>
      <Icon />
      {name}
    </>
  ),
}));

/**
 * Off comes first, then the themes in the order of soundThemeIds, so a theme added there shows up
 * here too.
 */
const soundItems = [
  { value: "off", label: "Off" } as const,
  ...soundThemeIds.map((value) => ({ value, label: soundThemes[value].name })),
];

/** How this device looks and sounds. */
export function AppearanceSection({ hasSounds }: { readonly hasSounds: boolean }) {
  const [theme, setTheme] = useTheme();
  const [sounds, setSounds] = useSoundTheme();
  return (
    <SettingsSection title="Appearance">
      <SettingsField
        title="Color mode"
        hint="System is the default and follows your device’s appearance. Saved on this device."
      >
        <SegmentedControl aria-label="Theme" value={theme} items={colorModeItems} onValueChange={setTheme} />
      </SettingsField>
      {hasSounds && (
        <SettingsField
          title="Sounds"
          hint="Plays when a result is ready, when something needs your answer, and when an upload finishes. Saved on this device."
        >
          <SegmentedControl
            aria-label="Sounds"
            value={sounds}
            items={soundItems}
            onValueChange={(next) => {
              // The sound is played with next, as sounds still holds the previous choice until the
              // following render.
              setSounds(next);
              playUiSound("result", next);
            }}
          />
        </SettingsField>
      )}
    </SettingsSection>
  );
}
