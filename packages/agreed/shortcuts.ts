/**
 * Every keyboard command of the app, and the regions of the screen that they belong to. The application menu
 * reads its own item from here too, so this file imports nothing.
 */

/** The regions, in the order in which the shortcut editor shows them. */
export const shortcutScopeNames = {
  app: "General",
  composer: "Chat",
  queued: "A queued message",
  answer: "An answer in your words",
  ask: "What waits on you",
  reply: "A reply to an approval",
  panel: "Side panel",
  viewer: "Viewer",
  deck: "Slides",
  motion: "Motion",
  note: "Notes",
  videoAnnotations: "Notes on a video",
  sheet: "A spreadsheet",
  document: "A document",
  files: "Open files",
  tab: "A focused tab",
  editor: "A file you’re editing",
  library: "Finder",
  peek: "Preview",
  search: "Search",
  settings: "Settings",
} as const;

export type ShortcutScope = keyof typeof shortcutScopeNames;

/** The region around each region. */
export const shortcutScopeParents: Readonly<Partial<Record<ShortcutScope, ShortcutScope>>> = {
  composer: "app",
  queued: "app",
  answer: "app",
  ask: "app",
  reply: "app",
  panel: "app",
  viewer: "panel",
  deck: "app",
  motion: "panel",
  note: "motion",
  videoAnnotations: "app",
  sheet: "app",
  document: "app",
  files: "app",
  tab: "files",
  editor: "app",
  library: "app",
  peek: "app",
  search: "app",
  settings: "app",
};

export interface ShortcutCommand {
  readonly label: string;
  readonly scope: ShortcutScope;
  /** Modifiers and a key joined by "+"; "Mod" is Command on Apple platforms and Control elsewhere. */
  readonly keys: readonly string[] | { readonly desktop: readonly string[]; readonly web: readonly string[] };
  /** also runs while the key belongs to the focused control */
  readonly inInput?: boolean;
  /** may use, and then wins, a key of a command in an enclosing region */
  readonly shadow?: boolean;
  /** started by the application menu, never by a key press in the page */
  readonly menu?: boolean;
  /** for developers: not listed in the shortcut editor */
  readonly debug?: boolean;
}

/** In the order of the shortcut editor, which also decides between commands on the same key. */
export const shortcutCommands = {
  "app.cancel": { label: "Cancel a drag", scope: "app", keys: ["Escape"], inInput: true },
  "app.help": { label: "Keyboard shortcuts", scope: "app", keys: ["?"] },
  "app.search": { label: "Search", scope: "app", keys: ["Mod+K"], inInput: true },
  "app.panel": { label: "Show or hide the side panel", scope: "app", keys: ["Mod+\\"], inInput: true },
  "app.back": { label: "Back", scope: "app", keys: { desktop: ["Mod+["], web: [] }, inInput: true },
  "app.forward": { label: "Forward", scope: "app", keys: { desktop: ["Mod+]"], web: [] }, inInput: true },
  "app.go": {
    label: "Open a conversation by its number",
    scope: "app",
    keys: { desktop: digitsWith("Mod+"), web: [] },
    inInput: true,
  },
  "debug.drive": {
    label: "Turn on the simulated drive",
    scope: "app",
    keys: ["Mod+Alt+Shift+D"],
    inInput: true,
    debug: true,
  },
  "settings.leave": { label: "Back to app", scope: "settings", keys: ["Escape"] },
  "search.pick": {
    label: "Open a result by its number",
    scope: "search",
    keys: { desktop: digitsWith("Mod+"), web: [] },
    inInput: true,
    shadow: true,
  },
  "composer.dismiss": { label: "Close the menu", scope: "composer", keys: ["Escape"], inInput: true },
  "composer.send": {
    label: "Send",
    scope: "composer",
    keys: ["Enter", "Mod+Enter", "Ctrl+Enter"],
    inInput: true,
  },
  "files.next": {
    label: "Next tab",
    scope: "files",
    keys: { desktop: ["Ctrl+Tab", "Mod+Shift+]"], web: ["Ctrl+Shift+]"] },
  },
  "files.previous": {
    label: "Previous tab",
    scope: "files",
    keys: { desktop: ["Ctrl+Shift+Tab", "Mod+Shift+["], web: ["Ctrl+Shift+["] },
  },
  "files.close": {
    label: "Close tab",
    scope: "files",
    keys: { desktop: ["Mod+W"], web: ["Alt+W"] },
    menu: true,
  },
  "editor.save": { label: "Save", scope: "editor", keys: ["Mod+S", "Ctrl+S"], inInput: true },
  "tab.left": { label: "Move tab left", scope: "tab", keys: ["Mod+Shift+ArrowLeft"] },
  "tab.right": { label: "Move tab right", scope: "tab", keys: ["Mod+Shift+ArrowRight"] },
  "library.search": { label: "Search files", scope: "library", keys: ["/", "Mod+F"] },
  "library.clear": { label: "Clear selection", scope: "library", keys: ["Escape"], inInput: true },
  "library.delete": { label: "Delete selected", scope: "library", keys: ["Delete", "Backspace"] },
  "library.left": { label: "Previous file", scope: "library", keys: ["ArrowLeft", "Shift+ArrowLeft"] },
  "library.right": { label: "Next file", scope: "library", keys: ["ArrowRight", "Shift+ArrowRight"] },
  "library.up": { label: "File above", scope: "library", keys: ["ArrowUp", "Shift+ArrowUp"] },
  "library.down": { label: "File below", scope: "library", keys: ["ArrowDown", "Shift+ArrowDown"] },
  "library.back": {
    label: "Back",
    scope: "library",
    keys: { desktop: ["Mod+["], web: [] },
    inInput: true,
    shadow: true,
  },
  "library.forward": {
    label: "Forward",
    scope: "library",
    keys: { desktop: ["Mod+]"], web: [] },
    inInput: true,
    shadow: true,
  },
  "peek.close": { label: "Close preview", scope: "peek", keys: ["Space"], inInput: true },
  "panel.back": { label: "Close", scope: "panel", keys: ["Escape"], inInput: true },
  "viewer.expand": { label: "Expand", scope: "viewer", keys: ["F"] },
  "viewer.zoomIn": { label: "Zoom in", scope: "viewer", keys: ["+", "="] },
  "viewer.zoomOut": { label: "Zoom out", scope: "viewer", keys: ["-", "_"] },
  "viewer.fit": { label: "Fit", scope: "viewer", keys: ["1"] },
  "viewer.actual": { label: "Actual size", scope: "viewer", keys: ["0"] },
  "viewer.play": { label: "Play or pause", scope: "viewer", keys: ["Space"] },
  "viewer.mute": { label: "Mute", scope: "viewer", keys: ["M"] },
  "viewer.frameBack": { label: "Back a frame", scope: "viewer", keys: [","] },
  "viewer.frameForward": { label: "Forward a frame", scope: "viewer", keys: ["."] },
  "viewer.left": {
    label: "Previous result, or pan left when zoomed",
    scope: "viewer",
    keys: ["ArrowLeft", "Shift+ArrowLeft"],
  },
  "viewer.right": {
    label: "Next result, or pan right when zoomed",
    scope: "viewer",
    keys: ["ArrowRight", "Shift+ArrowRight"],
  },
  "viewer.up": { label: "Pan up", scope: "viewer", keys: ["ArrowUp", "Shift+ArrowUp"] },
  "viewer.down": { label: "Pan down", scope: "viewer", keys: ["ArrowDown", "Shift+ArrowDown"] },
  "deck.previous": { label: "Previous slide", scope: "deck", keys: ["ArrowLeft", "ArrowUp", "PageUp"] },
  "deck.next": { label: "Next slide", scope: "deck", keys: ["ArrowRight", "ArrowDown", "PageDown"] },
  "deck.first": { label: "First slide", scope: "deck", keys: ["Home"] },
  "deck.last": { label: "Last slide", scope: "deck", keys: ["End"] },
  "deck.grid": { label: "All slides", scope: "deck", keys: ["G"] },
  "deck.present": { label: "Present", scope: "deck", keys: ["P"] },
  "deck.speakerNotes": { label: "Speaker notes", scope: "deck", keys: ["S"] },
  "deck.back": { label: "Back to the slide", scope: "deck", keys: ["Escape"] },
  "videoAnnotations.moment": { label: "Note this moment", scope: "videoAnnotations", keys: ["N"] },
  "sheet.find": { label: "Find in the workbook", scope: "sheet", keys: ["Mod+F"], inInput: true },
  "sheet.closeFind": { label: "Close find", scope: "sheet", keys: ["Escape"], inInput: true },
  "document.find": { label: "Find in document", scope: "document", keys: ["Mod+F"], inInput: true },
  "document.closeFind": { label: "Close find", scope: "document", keys: ["Escape"], inInput: true },
  "sheet.all": { label: "Select every cell", scope: "sheet", keys: { desktop: [], web: ["Mod+A"] } },
  "motion.play": { label: "Play", scope: "motion", keys: ["Space"] },
  "motion.back": { label: "Back a frame", scope: "motion", keys: ["ArrowLeft", "Shift+ArrowLeft"] },
  "motion.forward": { label: "Forward a frame", scope: "motion", keys: ["ArrowRight", "Shift+ArrowRight"] },
  "motion.mute": { label: "Mute", scope: "motion", keys: ["M"] },
  "motion.zoomIn": { label: "Zoom in", scope: "motion", keys: ["+", "="] },
  "motion.zoomOut": { label: "Zoom out", scope: "motion", keys: ["-", "_"] },
  "motion.fit": { label: "Fit the whole piece", scope: "motion", keys: ["1"] },
  "motion.edit": { label: "Edit", scope: "motion", keys: ["E"] },
  "motion.box": { label: "Draw a box", scope: "motion", keys: ["B"] },
  "motion.done": { label: "Done", scope: "motion", keys: ["Escape"] },
  "motion.apply": { label: "Apply", scope: "motion", keys: ["Mod+Enter", "Ctrl+Enter"] },
  "note.add": {
    label: "Add note",
    scope: "note",
    keys: ["Enter", "Mod+Enter", "Ctrl+Enter"],
    inInput: true,
    shadow: true,
  },
  "note.cancel": { label: "Cancel", scope: "note", keys: ["Escape"], inInput: true },
  "queued.save": {
    label: "Save the edit",
    scope: "queued",
    keys: ["Enter", "Mod+Enter", "Ctrl+Enter"],
    inInput: true,
  },
  "queued.cancel": { label: "Cancel the edit", scope: "queued", keys: ["Escape"], inInput: true },
  "answer.cancel": { label: "Close the answer", scope: "answer", keys: ["Escape"], inInput: true },
  "answer.send": { label: "Send the answer", scope: "answer", keys: ["Enter"], inInput: true },
  "ask.previous": { label: "Previous", scope: "ask", keys: ["ArrowLeft"] },
  "ask.next": { label: "Next", scope: "ask", keys: ["ArrowRight"] },
  "ask.pick": { label: "Pick an answer by its number", scope: "ask", keys: digitsWith("") },
  "reply.cancel": { label: "Cancel the reply", scope: "reply", keys: ["Escape"], inInput: true },
} as const satisfies Readonly<Record<string, ShortcutCommand>>;

export type ShortcutId = keyof typeof shortcutCommands;

function digitsWith(modifier: string): readonly string[] {
  return ["1", "2", "3", "4", "5", "6", "7", "8", "9"].map((digit) => `${modifier}${digit}`);
}
