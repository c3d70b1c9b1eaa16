/*
 * Turns the name of an icon into SVG markup as a string, with no React component being rendered.
 * Each import brings in only the raw data of one Lucide icon, a list of shapes, and one table
 * files these lists under the kit's own names. A call looks the name up in that table, writes each
 * shape as a self-closing element and wraps the result in one svg element with the kit's class.
 * The table is also the source of the type of known names, so the two can't drift apart. Nothing
 * here keeps state, so the same arguments give the same markup.
 */
import { __iconData as appWindow } from "lucide-react/icons/app-window";
import { __iconData as arrowRight } from "lucide-react/icons/arrow-right";
import { __iconData as arrowUp } from "lucide-react/icons/arrow-up";
import { __iconData as arrowUpRight } from "lucide-react/icons/arrow-up-right";
import { __iconData as audioLines } from "lucide-react/icons/audio-lines";
import { __iconData as bookmark } from "lucide-react/icons/bookmark";
import { __iconData as box } from "lucide-react/icons/box";
import { __iconData as bug } from "lucide-react/icons/bug";
import { __iconData as calendarClock } from "lucide-react/icons/calendar-clock";
import { __iconData as check } from "lucide-react/icons/check";
import { __iconData as chevronDown } from "lucide-react/icons/chevron-down";
import { __iconData as chevronLeft } from "lucide-react/icons/chevron-left";
import { __iconData as chevronRight } from "lucide-react/icons/chevron-right";
import { __iconData as circleQuestionMark } from "lucide-react/icons/circle-question-mark";
import { __iconData as clapperboard } from "lucide-react/icons/clapperboard";
import { __iconData as cloud } from "lucide-react/icons/cloud";
import { __iconData as cloudDownload } from "lucide-react/icons/cloud-download";
import { __iconData as copy } from "lucide-react/icons/copy";
import { __iconData as crop } from "lucide-react/icons/crop";
import { __iconData as download } from "lucide-react/icons/download";
import { __iconData as ellipsis } from "lucide-react/icons/ellipsis";
import { __iconData as fileText } from "lucide-react/icons/file-text";
import { __iconData as folder } from "lucide-react/icons/folder";
import { __iconData as grid3x3 } from "lucide-react/icons/grid-3x3";
import { __iconData as image } from "lucide-react/icons/image";
import { __iconData as images } from "lucide-react/icons/images";
import { __iconData as info } from "lucide-react/icons/info";
import { __iconData as laptop } from "lucide-react/icons/laptop";
import { __iconData as layers } from "lucide-react/icons/layers";
import { __iconData as layoutGrid } from "lucide-react/icons/layout-grid";
import { __iconData as lightbulb } from "lucide-react/icons/lightbulb";
import { __iconData as listChecks } from "lucide-react/icons/list-checks";
import { __iconData as mapPin } from "lucide-react/icons/map-pin";
import { __iconData as maximize } from "lucide-react/icons/maximize";
import { __iconData as maximize2 } from "lucide-react/icons/maximize-2";
import { __iconData as menu } from "lucide-react/icons/menu";
import { __iconData as messageCircle } from "lucide-react/icons/message-circle";
import { __iconData as messageSquare } from "lucide-react/icons/message-square";
import { __iconData as mic } from "lucide-react/icons/mic";
import { __iconData as minus } from "lucide-react/icons/minus";
import { __iconData as moon } from "lucide-react/icons/moon";
import { __iconData as newspaper } from "lucide-react/icons/newspaper";
import { __iconData as paintBucket } from "lucide-react/icons/paint-bucket";
import { __iconData as palette } from "lucide-react/icons/palette";
import { __iconData as panelLeft } from "lucide-react/icons/panel-left";
import { __iconData as panelRight } from "lucide-react/icons/panel-right";
import { __iconData as panelRightClose } from "lucide-react/icons/panel-right-close";
import { __iconData as pause } from "lucide-react/icons/pause";
import { __iconData as play } from "lucide-react/icons/play";
import { __iconData as plus } from "lucide-react/icons/plus";
import { __iconData as rotateCcw } from "lucide-react/icons/rotate-ccw";
import { __iconData as rotateCw } from "lucide-react/icons/rotate-cw";
import { __iconData as scissors } from "lucide-react/icons/scissors";
import { __iconData as search } from "lucide-react/icons/search";
import { __iconData as slidersHorizontal } from "lucide-react/icons/sliders-horizontal";
import { __iconData as sun } from "lucide-react/icons/sun";
import { __iconData as type } from "lucide-react/icons/type";
import { __iconData as users } from "lucide-react/icons/users";
import { __iconData as video } from "lucide-react/icons/video";
import { __iconData as volume2 } from "lucide-react/icons/volume-2";
import { __iconData as volumeX } from "lucide-react/icons/volume-x";
import { __iconData as workflow } from "lucide-react/icons/workflow";
import { __iconData as x } from "lucide-react/icons/x";
import { attributes, escaped } from "./elements.ts";

/**
 * One element of a drawing, with the tag at index 0 and its attributes at index 1. The attributes
 * can include a key entry, which React needs for lists and which has to be taken out before the
 * shape is written as markup.
 */
type Shape = readonly [tag: string, attributes: Readonly<Record<string, string>>];

// The modules of all icons share one declaration, which leaves out the drawing.
declare module "lucide-react/icons/menu" {
  // This is only a type, and nothing checks at run time that the modules export such data. If the
  // package changed the shape of its nodes, this file would still compile, and the change would
  // first show in the markup that icon builds.
  export const __iconData: { readonly node: readonly Shape[] };
}

/**
 * The keys are what callers pass to icon, and they say what an icon is used for rather than what
 * it looks like. Several keys may therefore share one drawing: "retry" and "turn-left" both use
 * rotateCcw, and "sliders" and "settings" both use slidersHorizontal. To change how one use looks,
 * change its entry here and leave the others as they are.
 */
const drawings = {
  menu,
  "panel-left": panelLeft,
  "panel-right": panelRight,
  "panel-hide": panelRightClose,
  bug,
  people: users,
  feed: newspaper,
  apps: appWindow,
  scheduled: calendarClock,
  idea: lightbulb,
  info,
  similar: images,
  minus,
  sliders: slidersHorizontal,
  fullscreen: maximize,
  "turn-left": rotateCcw,
  "turn-right": rotateCw,
  guides: grid3x3,
  backdrop: paintBucket,
  help: circleQuestionMark,
  update: cloudDownload,
  play,
  pause,
  download,
  close: x,
  more: ellipsis,
  "chevron-down": chevronDown,
  "chevron-left": chevronLeft,
  "chevron-right": chevronRight,
  "arrow-right": arrowRight,
  "arrow-up": arrowUp,
  "arrow-up-right": arrowUpRight,
  check,
  image,
  video,
  motion: clapperboard,
  scene: box,
  doc: fileText,
  audio: audioLines,
  ui: appWindow,
  set: layoutGrid,
  workflow,
  note: messageSquare,
  volume: volume2,
  mute: volumeX,
  expand: maximize2,
  retry: rotateCcw,
  plus,
  mic,
  chat: messageCircle,
  folder,
  settings: slidersHorizontal,
  sun,
  moon,
  crop,
  computer: laptop,
  cloud,
  bookmark,
  copy,
  search,
  list: listChecks,
  layers,
  pin: mapPin,
  rotate: rotateCw,
  scissors,
  palette,
  type,
} as const;

/**
 * Follows the keys of the table, so a new drawing extends it by itself. The kindIcons table takes
 * its values from this type: if "scene" were renamed above, that table would no longer compile
 * until it was changed too.
 */
export type IconName = keyof typeof drawings;

/** A line drawing in the colour of the text around it. A name that the kit doesn't know draws nothing. */
export function icon(name: string, size?: string | number, className?: string): string {
  // Looks at the table's own keys only. A plain lookup of "constructor" would find the function
  // that every object inherits, which has no node, and the map below would throw. With this check
  // such a name gives an empty list, and so an svg without shapes.
  const drawing = Object.hasOwn(drawings, name) ? drawings[name as IconName].node : [];
  // Drops the key and passes on the rest: a circle with cx, cy, r and key hands over only cx, cy
  // and r. Without this, the key would end up as an attribute in the page.
  const shapes = drawing.map(([tag, { key: _key, ...shape }]) => `<${tag}${attributes(shape)}/>`);
  // The class name and the size come from the caller, so they are escaped before they go into the
  // markup. An empty class name counts as none, while a size of 0 is kept, since only undefined
  // leaves the size out.
  const look = attributes({
    class: className ? `zk-icon ${escaped(className)}` : "zk-icon",
    "data-size": size === undefined ? undefined : escaped(size),
  });
  // Lucide draws on a grid of 24 by 24 units, which the view box has to match or the shapes would
  // be cropped or off centre. Screen readers skip the icon, so a button that holds nothing else
  // needs a label of its own.
  return `<svg${look} viewBox="0 0 24 24" aria-hidden="true">${shapes.join("")}</svg>`;
}
