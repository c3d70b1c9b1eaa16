/*
 * Sends key presses to small rendered pages and compares the names that handlers leave in the
 * shared list `calls`, so a test checks both which command ran and in which order. Regions hand
 * their handlers to `useShortcuts`, which registers them when they mount. Order in the markup
 * therefore matters: of two siblings, the later one is the newer registration and is asked first
 * among equals. Where focus or the pointer is at the moment of a press decides the rest, so the
 * tests move these between presses.
 */
import { render } from "@testing-library/react";
import { useRef, type ReactNode } from "react";
import { beforeEach, expect, onTestFinished, test } from "vitest";
import { userEvent } from "vitest/browser";
import type { ShortcutScope } from "~/packages/agreed/shortcuts.ts";
import { resetAllShortcuts, setShortcut } from "./bindings.ts";
import {
  pushCancelHandler,
  runCommandAt,
  runMenuCommand,
  useMenuCommand,
  useShortcuts,
  type ShortcutHandlers,
} from "./dispatch.ts";

/** What ran, in order. */
let calls: string[];
/**
 * The list is looked up when the handler runs, so handlers write to the array that `beforeEach`
 * made for the current test.
 */
const call = (name: string) => () => void calls.push(name);
beforeEach(() => {
  calls = [];
});

/** A region of the page that handles commands while focus is inside it, or everywhere. */
function Region(props: {
  readonly scope: ShortcutScope;
  readonly handlers: ShortcutHandlers;
  readonly everywhere?: boolean;
  readonly layer?: boolean;
  readonly hover?: boolean;
  readonly children?: ReactNode;
}) {
  const element = useRef<HTMLDivElement>(null);
  // Without an element a region never counts as being around the focus. The props go in whole as
  // options, of which only `layer` and `hover` are read.
  useShortcuts(props.scope, props.everywhere ? undefined : element, props.handlers, props);
  return <div ref={element}>{props.children}</div>;
}

test("a text field keeps its keys, except for commands that reach into it", async () => {
  const { getByRole } = render(
    <Region scope="app" everywhere handlers={{ "app.help": call("help"), "app.search": call("search") }}>
      <input />
    </Region>,
  );
  await userEvent.keyboard("?");
  getByRole("textbox").focus();
  // In the field "?" is a plain character, so dispatch gives up before asking a handler and the
  // browser writes it. The combination with the modifier writes nothing and goes on to the search
  // command.
  await userEvent.keyboard("?{ControlOrMeta>}k{/ControlOrMeta}");
  expect(calls).toEqual(["help", "search"]);
  expect(getByRole("textbox")).toHaveProperty("value", "?");
});

test("a character is written also when a command that reaches into text fields has its key", async () => {
  setShortcut("app.search", "J");
  // Bindings outlive the rendered page, so a key left on "J" would reach the tests that follow.
  onTestFinished(resetAllShortcuts);
  const { getByRole } = render(
    <Region scope="app" everywhere handlers={{ "app.search": call("search"), "app.panel": call("panel") }}>
      <Region scope="peek" everywhere handlers={{ "peek.close": call("close") }} />
      <input />
    </Region>,
  );
  await userEvent.keyboard("j");
  getByRole("textbox").focus();
  // Both forms of the letter and the space are written, though "J" ran the search just before,
  // outside the field. The last press holds a modifier and still reaches its command.
  await userEvent.keyboard("Jo j{ControlOrMeta>}\\{/ControlOrMeta}");
  expect(getByRole("textbox")).toHaveProperty("value", "Jo j");
  expect(calls).toEqual(["search", "panel"]);
});

test("a dialog keeps the page's keys from it, until it closes", async () => {
  const { getByRole } = render(
    <>
      <Region scope="app" everywhere handlers={{ "app.search": call("search") }} />
      <div role="dialog">
        <input />
      </div>
    </>,
  );
  getByRole("textbox").focus();
  await userEvent.keyboard("{ControlOrMeta>}k{/ControlOrMeta}");
  expect(calls).toEqual([]);
  // The dialog stays in the page with the focus in it. The attribute alone stops it from matching
  // as an open dialog, as while one fades away.
  getByRole("dialog").toggleAttribute("data-closed", true);
  await userEvent.keyboard("{ControlOrMeta>}k{/ControlOrMeta}");
  expect(calls).toEqual(["search"]);
});

test("builds with developer pages also hear the keys of developers, in an open dialog too", async () => {
  const { getByRole } = render(
    <>
      <Region scope="app" everywhere handlers={{ "debug.drive": call("drive") }} />
      <div role="dialog">
        <button type="button">Open System Settings…</button>
      </div>
    </>,
  );
  getByRole("button").focus();
  // A dialog holds a press back only if some command on the key isn't for developers. This one is
  // in the key table only when `simulatorFlag()` is true.
  await userEvent.keyboard("{ControlOrMeta>}{Alt>}{Shift>}d{/Shift}{/Alt}{/ControlOrMeta}");
  expect(calls).toEqual(["drive"]);
});

test("an open menu keeps keys that nothing around it answers to", async () => {
  const { getByRole } = render(
    <>
      <Region scope="app" everywhere handlers={{ "app.search": call("search") }} />
      <div role="menu">
        <button type="button">Item</button>
      </div>
    </>,
  );
  // The button is in the menu but in no region, so no registration is around the focus and the
  // menu keeps the press.
  getByRole("button").focus();
  await userEvent.keyboard("{ControlOrMeta>}k{/ControlOrMeta}");
  expect(calls).toEqual([]);
});

test("a press goes to what is held, then to the innermost region with focus, a layer, and the page", async () => {
  const page = <Region scope="settings" everywhere handlers={{ "settings.leave": call("page") }} />;
  const { getByRole, rerender } = render(
    <>
      <Region scope="panel" handlers={{ "panel.back": call("panel") }}>
        <Region scope="motion" handlers={{ "motion.done": call("motion") }}>
          <button type="button">Inside</button>
        </Region>
      </Region>
      <Region scope="composer" layer handlers={{ "composer.dismiss": call("layer") }} />
      <Region scope="search" layer handlers={{ "composer.dismiss": call("a command of another region") }} />
      {page}
    </>,
  );
  const release = pushCancelHandler(call("held"));
  getByRole("button").focus();
  await userEvent.keyboard("{Escape}");
  // A held handler is found by the key alone, before the combination is looked up, so Control
  // doesn't get in its way.
  await userEvent.keyboard("{Control>}{Escape}{/Control}");
  release();
  await userEvent.keyboard("{Escape}");
  // Focus falls back to the body, which neither nested region contains, so the layer is next.
  getByRole("button").blur();
  await userEvent.keyboard("{Escape}");
  rerender(page);
  await userEvent.keyboard("{Escape}");
  expect(calls).toEqual(["held", "held", "motion", "layer", "page"]);
});

test("a handler that declines leaves the key to the next; a region under the pointer needs no focus", async () => {
  // A `when` that says no makes the search go on to the next registration instead of ending it.
  const pick = { when: () => false, run: call("pick") };
  const { getByText } = render(
    <>
      <Region scope="app" everywhere handlers={{ "app.go": (_, combo) => call(combo.at(-1)!)() }} />
      <Region scope="search" everywhere layer handlers={{ "search.pick": pick }} />
      <Region scope="viewer" hover handlers={{ "viewer.zoomIn": call("zoom") }}>
        Picture
      </Region>
    </>,
  );
  // "+" runs nothing yet, since the pointer isn't over the picture and a hover region is left out
  // of the order otherwise.
  await userEvent.keyboard("{ControlOrMeta>}3{/ControlOrMeta}+");
  expect(calls).toEqual(["3"]);
  await userEvent.hover(getByText("Picture"));
  await userEvent.keyboard("+");
  expect(calls).toEqual(["3", "zoom"]);
});

test("Space presses a focused button rather than playing; a press that was handled runs nothing", async () => {
  const { getByRole } = render(
    <Region scope="viewer" handlers={{ "viewer.play": call("play"), "viewer.mute": call("mute") }}>
      <button
        type="button"
        onClick={call("press")}
        onKeyDown={(event) => event.key === "m" && event.preventDefault()}
      >
        Like
      </button>
    </Region>,
  );
  getByRole("button").focus();
  // Space on a button counts as the button's own key, so nothing prevents the click that follows.
  // For "m", React's handler runs before the listener on the window, which then finds the press
  // already prevented.
  await userEvent.keyboard(" m");
  expect(calls).toEqual(["press"]);
});

test("a held key runs its command once, unless it goes step by step", async () => {
  const handlers = { "motion.play": call("play"), "motion.back": call("back") };
  render(<Region scope="motion" everywhere handlers={handlers} />);
  // Three presses of Space without letting go give one run and two repeats that are swallowed. An
  // arrow is a stepping key, so its repeats run too: 1 and 3 calls.
  await userEvent.keyboard("{ >3}{/ }{ArrowLeft>3}{/ArrowLeft}");
  expect(calls).toEqual(["play", "back", "back", "back"]);
});

test("the application menu reaches its own callbacks and the newest open files, wherever focus is", () => {
  const { unmount } = render(
    <>
      <Region scope="files" handlers={{ "files.close": call("older tab") }} />
      <Region scope="files" handlers={{ "files.close": call("newer tab") }} />
      <About />
    </>,
  );
  // The first has a callback, the second goes to the newest region of its scope, and no region
  // here handles the third. The last is no shortcut command and is only remembered.
  const answers = ["app.about", "files.close", "app.search", "unknown"].map(runMenuCommand);
  expect(answers).toEqual([true, true, false, false]);
  expect(calls).toEqual(["about", "newer tab"]);
  unmount();
  // With its callback gone the item is kept as unanswered. The first component to mount below runs
  // it and clears it, so the second finds nothing waiting.
  expect(runMenuCommand("app.about")).toBe(false);
  // What answers may come a moment after the page, and hears of the item once.
  for (const _ of ["first", "second"]) render(<About />);
  expect(calls.slice(2)).toEqual(["about"]);
});

function About() {
  useMenuCommand("app.about", call("about"));
  return null;
}

test("a mouse’s own button runs the command of the region that it points at, while that has a use for it", () => {
  let hasFolder = true;
  // `when` reads the variable at each press, so changing it later needs no new render.
  const back = { when: () => hasFolder, run: call("folder") };
  const { getByText } = render(
    <>
      <Region scope="app" everywhere handlers={{ "app.back": call("place") }} />
      <Region scope="library" handlers={{ "library.back": back }}>
        <p>Files</p>
      </Region>
      <p>Chat</p>
    </>,
  );
  // For "Files" the library is around the target and comes first; "Chat" lies outside it and falls
  // to the page. Once the folder is gone, the library declines and "Files" falls to the page as
  // well.
  const press = (text: string) => runCommandAt(getByText(text), ["library.back", "app.back"]);
  press("Files");
  press("Chat");
  hasFolder = false;
  press("Files");
  expect(calls).toEqual(["folder", "place", "place"]);
});
