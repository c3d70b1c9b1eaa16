import { type ComponentType, createElement } from "react";
import { toneOfName } from "~/pages/base/tone-of-name.ts";
import { cn } from "~/pages/ui/class-names.ts";
import {
  AppearanceIcon,
  AppIcon as PlainAppIcon,
  CalendarIcon,
  CameraIcon,
  ChartIcon,
  ChatIcon,
  DictateIcon,
  DocsIcon,
  DocumentIcon,
  GameIcon,
  ImageIcon,
  LayersIcon,
  MailIcon,
  MapIcon,
  ModelIcon,
  MoneyIcon,
  MusicIcon,
  NotesIcon,
  OrbitIcon,
  PeopleIcon,
  ShopIcon,
  TasksIcon,
  TimerIcon,
  VideoIcon,
  WebIcon,
} from "~/pages/ui/icons.tsx";
import "./app-icon.css";

type Glyph = ComponentType<{ readonly className?: string }>;

/** The words that an app's manifest can name its icon by. */
const glyphs: ReadonlyMap<string, Glyph> = new Map<string, Glyph>([
  ["tasks", TasksIcon],
  ["video", VideoIcon],
  ["image", ImageIcon],
  ["motion", OrbitIcon],
  ["music", MusicIcon],
  ["voice", DictateIcon],
  ["chart", ChartIcon],
  ["calendar", CalendarIcon],
  ["notes", NotesIcon],
  ["doc", DocumentIcon],
  ["palette", AppearanceIcon],
  ["people", PeopleIcon],
  ["chat", ChatIcon],
  ["map", MapIcon],
  ["shop", ShopIcon],
  ["money", MoneyIcon],
  ["book", DocsIcon],
  ["timer", TimerIcon],
  ["camera", CameraIcon],
  ["game", GameIcon],
  ["web", WebIcon],
  ["mail", MailIcon],
  ["layers", LayersIcon],
  ["scene", ModelIcon],
]);

interface AppIconProps {
  readonly id: string;
  readonly icon: string;
  readonly fallback?: Glyph;
  readonly className?: string;
}

export function AppIcon({ id, icon, fallback = PlainAppIcon, className }: AppIconProps) {
  return (
    <span aria-hidden data-tone={toneOfName(id)} className={cn("app-icon", className)}>
      {createElement(glyphs.get(icon) ?? fallback)}
    </span>
  );
}
