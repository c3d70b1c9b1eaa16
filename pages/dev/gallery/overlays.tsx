/*
 * Gathers samples of dialogs, a drawer, menus, popovers and toasts, along with a few pieces that
 * are drawn in place, such as the notices and the drop zone. The command panel, the dialogs and
 * the confirmations are controlled: each has a component that holds its state, opens from a button
 * and closes through a callback. The drawer and the popovers open from triggers of their own, so
 * no state is kept for them here. Confirming or saving in a sample stores and deletes nothing.
 */
import { useState } from "react";
import { ExamplePromptBox } from "~/pages/settings/skills/example-prompt-box.tsx";
import { BottomSheet, BottomSheetRoot, BottomSheetTrigger } from "~/pages/site/frame/bottom-sheet.tsx";
import { Button } from "~/pages/ui/button.tsx";
import { useClosingValue } from "~/pages/ui/closing-value.ts";
import { ConfirmDialog } from "~/pages/ui/confirm-dialog.tsx";
import { Dialog, DialogFooter } from "~/pages/ui/dialog.tsx";
import { DropZone } from "~/pages/ui/drop-zone.tsx";
import { CloseButton } from "~/pages/ui/icon-button.tsx";
import { Input } from "~/pages/ui/input.tsx";
import { PanelBar } from "~/pages/ui/media/panel-bar.tsx";
import { Notice } from "~/pages/ui/notice.tsx";
import { Popover, PopoverContent, PopoverTrigger } from "~/pages/ui/popover.tsx";
import { SearchDialogFrame, searchInputClass } from "~/pages/ui/search-dialog-frame.tsx";
import { toast } from "~/pages/ui/toast.tsx";
import { doNothing } from "./demo-media.ts";
import { GallerySection } from "./frame.tsx";
import { GalleryMenus } from "./menus.tsx";

/**
 * Kept outside the component, so the prompt box is given the same array on every render and not a
 * new one.
 */
const prompts = [
  "Give my launch film a warm, slow piano bed",
  "Show me three tracks for this reel",
  "Add music under this explainer",
];

/** Everything that opens over a page, each from a button. */
export function GalleryOverlays() {
  // The controlled samples are components of their own, so opening one renders that section again
  // and leaves the others alone. The drawer's rows run from "Item 1" to "Item 12", and as no two
  // are alike the text can be the key. `GalleryMenus` brings its own section and so needs none
  // around it.
  return (
    <>
      <CommandPanel />
      <Dialogs />
      <GallerySection name="Drawer">
        <BottomSheetRoot>
          <BottomSheetTrigger render={<Button variant="secondary">Open drawer</Button>} />
          <BottomSheet title="Drawer">
            <div className="grid gap-2">
              {Array.from({ length: 12 }, (_, index) => `Item ${index + 1}`).map((item) => (
                <div key={item} className="rounded-xl bg-fill p-5 text-sm">
                  {item}
                </div>
              ))}
            </div>
          </BottomSheet>
        </BottomSheetRoot>
      </GallerySection>
      <Confirmations />
      <GalleryMenus />
      <GallerySection name="Popover">
        <Popover>
          <PopoverTrigger render={<Button variant="secondary">Add a note</Button>} />
          <PopoverContent label="Note" className="w-72 p-4 text-sm">
            A popover holds a small form by what it's about.
          </PopoverContent>
        </Popover>
        <Popover>
          <PopoverTrigger render={<Button variant="secondary">Small</Button>} />
          <PopoverContent label="Small note" className="w-56 p-3 text-xs">
            A field and a row of buttons take the small size.
          </PopoverContent>
        </Popover>
      </GallerySection>
      <GallerySection name="Toast">
        <Button variant="secondary" onClick={() => toast("Saved as v2")}>
          Toast
        </Button>
        <Button
          variant="secondary"
          onClick={() => toast("Replaced your draft", { action: { label: "Undo", onClick: doNothing } })}
        >
          Toast with Undo
        </Button>
      </GallerySection>
      <GallerySection name="Notice">
        <div className="w-full overflow-hidden rounded-xl shadow-ui-edge">
          <Notice pending>Preparing photo.jpg for download…</Notice>
          <Notice onDismiss={doNothing}>Download started for photo.jpg.</Notice>
        </div>
      </GallerySection>
      <GallerySection name="Prompt box: writes each prompt, hover holds it" className="block max-w-xl">
        <ExamplePromptBox chip={null} prompts={prompts} />
      </GallerySection>
      <GallerySection name="Drop zone" className="block">
        <DropZone onDrop={doNothing}>
          <span className="text-row-title">Drop it here</span>
          <span className="text-meta">SKILL.md, or a folder with one in it</span>
        </DropZone>
      </GallerySection>
      <GallerySection name="Sheet">
        <div className="sheet h-28 w-72">
          <div className="sheet-grab" />
          <p className="p-4 text-sm">Dialogs and menus rise as this under 640px.</p>
        </div>
      </GallerySection>
    </>
  );
}

function CommandPanel() {
  // Written from two sides: the button sets it to true, and the frame reports its own changes
  // through `onOpenChange`. The input isn't tied to any state and the rows are fixed, so typing
  // leaves the list as it is, with the first row drawn as selected.
  const [isOpen, setOpen] = useState(false);
  return (
    <GallerySection name="Command panel">
      <Button variant="secondary" onClick={() => setOpen(true)}>
        Command panel
      </Button>
      <SearchDialogFrame
        open={isOpen}
        onOpenChange={setOpen}
        title="Search"
        input={<input aria-label="Search" placeholder="Search" className={searchInputClass} />}
      >
        <div className="grid p-2">
          {["Bob", "Marketing data", "Settings"].map((row, index) => (
            <span
              key={row}
              className={`flex h-9 items-center rounded-lg px-2 text-sm ${index === 0 ? "bg-state-selected" : ""}`}
            >
              {row}
            </span>
          ))}
        </div>
      </SearchDialogFrame>
    </GallerySection>
  );
}

/**
 * `as const` keeps the exact strings, from which the state type in `Dialogs` is taken. A size
 * added here gets its button and its place in that type together, and the compiler then checks
 * that `Dialog` accepts it.
 */
const dialogSizes = ["sm", "md", "lg", "viewer"] as const;

function Dialogs() {
  // Holds both facts at once: undefined means closed, and a size means open at that size.
  const [size, setSize] = useState<(typeof dialogSizes)[number]>();
  // Takes no notice of the value that `onOpenChange` passes, so any change reported by the dialog
  // closes it. That fits because opening happens through the size buttons alone.
  const close = (): void => setSize(undefined);
  // `open` follows `size`, but the contents follow `shown`. On closing, `size` turns undefined at
  // once; contents that read it would make `isViewer` false and swap the viewer for the rename
  // form while the dialog is on its way out.
  const shown = useClosingValue(size);
  const isViewer = shown === "viewer";
  // The spread leaves the `size` prop out when nothing is shown, where a plain prop would pass
  // undefined. `preventDefault` keeps the browser from submitting the form and reloading the page;
  // as no state changes, Save leaves the dialog open.
  return (
    <GallerySection name="Dialog">
      {dialogSizes.map((one) => (
        <Button key={one} variant="secondary" onClick={() => setSize(one)}>
          Dialog {one}
        </Button>
      ))}
      <Dialog
        open={size !== undefined}
        onOpenChange={close}
        {...(shown && { size: shown })}
        title={isViewer ? "photo.jpg" : "Rename folder"}
        description={isViewer ? undefined : "Names show in Finder and in chat."}
      >
        {isViewer ? (
          <PanelBar title="photo.jpg">
            <CloseButton onClick={close} />
          </PanelBar>
        ) : (
          <form className="grid gap-4" onSubmit={(event) => event.preventDefault()}>
            <Input aria-label="Name" defaultValue="Campaign" />
            <DialogFooter>
              <Button variant="secondary" onClick={close}>
                Cancel
              </Button>
              <Button type="submit">Save</Button>
            </DialogFooter>
          </form>
        )}
      </Dialog>
    </GallerySection>
  );
}

/**
 * The keys are the kinds that `Confirmations` can hold, and each entry is spread into
 * `ConfirmDialog`, so its field names have to be that component's prop names. `confirmation` is
 * set for the organization alone; the file's dialog goes without that prop.
 */
const confirmations = {
  file: {
    title: "Delete photo.jpg",
    description: "It stays in Recently deleted for 7 days, where it can be restored.",
    action: "Delete",
  },
  organization: {
    title: "Delete organization",
    description: "Everything in it is permanently deleted.",
    action: "Delete organization",
    confirmation: "studio",
  },
} as const;

function Confirmations() {
  const [kind, setKind] = useState<keyof typeof confirmations>();
  // Serves as both `onOpenChange` and `onConfirm`, so confirming and cancelling end the same way.
  const close = (): void => setKind(undefined);
  // The dialog is mounted with `open` fixed to true and goes away when `kind` is cleared, so what
  // was typed or held inside it is gone by the next opening. The key gives each kind an instance
  // of its own.
  return (
    <GallerySection name="ConfirmDialog">
      <Button variant="secondary" onClick={() => setKind("file")}>
        Delete file
      </Button>
      <Button variant="secondary" onClick={() => setKind("organization")}>
        Delete organization
      </Button>
      {kind && (
        <ConfirmDialog key={kind} open onOpenChange={close} onConfirm={close} {...confirmations[kind]} />
      )}
    </GallerySection>
  );
}
