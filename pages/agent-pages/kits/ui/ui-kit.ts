import { formatDimensions, formatResolution } from "~/pages/ui/format.ts";
import { settle, sleep } from "./animation.ts";
import { bind, keepBound } from "./bind.ts";
import { board, boardItem, strip } from "./builders/boards.ts";
import { meta } from "./builders/facts.ts";
import { priceList, stepRow, versionList, versionRows } from "./builders/lists.ts";
import { lookPreview, specimen, swatches } from "./builders/looks.ts";
import { note } from "./builders/notes.ts";
import { empty, error } from "./builders/notices.ts";
import { option, pick, pickGrid } from "./builders/picks.ts";
import { band, grid, tile, videoTag } from "./builders/tiles.ts";
import { trim } from "./builders/trims.ts";
import { setPending, setPrimary, swap } from "./buttons.ts";
import { listenForControls } from "./controls.ts";
import { elementFrom, escaped, find, findAll } from "./elements.ts";
import { factSpans, factsOf, fitFacts, splitName } from "./facts.ts";
import { flip } from "./flip.ts";
import { foldIn, foldOut, setFold } from "./folds.ts";
import { byteSize, clockTime, duration, minutes, money, price } from "./formats.ts";
import { icon } from "./icons.ts";
import { kindIcons, kindNames } from "./kinds.ts";
import { closeMenu, listenForMenuClosing, openMenu } from "./menu.ts";
import { morph } from "./morph.ts";
import { setState } from "./state-mark.ts";
import { toast } from "./toast.ts";
import { transport } from "./transport.ts";
import { words } from "./words.ts";
import kitStyles from "./styles/kit.css?inline";

const style = document.createElement("style");
style.textContent = `@layer zm-kit{${kitStyles}}`;
document.head.append(style);

// Pages are written against these names.
const kit = {
  price,
  money,
  dur: duration,
  time: clockTime,
  minutes,
  px: formatDimensions,
  res: formatResolution,
  bytes: byteSize,
  meta: factsOf,
  metaSpans: factSpans,
  fitMeta: fitFacts,
  midname: splitName,
  esc: escaped,
  icon,
  h: elementFrom,
  $: find,
  $$: findAll,
  setState,
  words,
  morph,
  foldIn,
  foldOut,
  fold: setFold,
  flip,
  swap,
  pending: setPending,
  primary: setPrimary,
  settle,
  sleep,
  fontsReady: window.zumo.fonts(),
  menu: openMenu,
  closeMenu,
  toast,
  transport,
  bind,
  ui: {
    meta,
    videoTag,
    tile,
    stepRow,
    option,
    pickGrid,
    pick,
    priceList,
    versionRows,
    versionList,
    note,
    empty,
    error,
    strip,
    grid,
    band,
    boardItem,
    board,
    lookPreview,
    swatches,
    specimen,
    trim,
  },
  KIND_NAME: kindNames,
  KIND_ICON: kindIcons,
};

export type UiKit = typeof kit;

Object.assign(window, { Zumo: kit });
listenForControls();
listenForMenuClosing();
keepBound();
