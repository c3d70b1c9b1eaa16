import { memo, type Ref } from "react";
import type { App } from "~/packages/api/gen/zumo/app/v1/app_pb.ts";
import { AppIcon } from "~/pages/agent-pages/apps/app-icon.tsx";
import { AppIcon as PlainAppIcon, WebIcon } from "~/pages/ui/icons.tsx";
import { mentionKindIcons } from "./mention-kind-icons.ts";

interface GlyphStashProps {
  readonly glyphs: Ref<HTMLDivElement>;
  readonly apps: readonly Pick<App, "id" | "icon">[];
}

/** Icons for the editor to copy: what it draws itself can't hold React's. Typing doesn't draw them again. */
export const GlyphStash = memo(function GlyphStash({ glyphs, apps }: GlyphStashProps) {
  return (
    <div ref={glyphs} hidden aria-hidden>
      {apps.map(({ id, icon }) => (
        <span key={id} data-glyph={`app:${id}`}>
          <AppIcon id={id} icon={icon} />
        </span>
      ))}
      <span data-glyph="globe">
        <WebIcon />
      </span>
      <span data-glyph="app">
        <PlainAppIcon />
      </span>
      {Object.entries(mentionKindIcons).map(([kind, Icon]) => (
        <span key={kind} data-glyph={kind}>
          <Icon />
        </span>
      ))}
    </div>
  );
});
