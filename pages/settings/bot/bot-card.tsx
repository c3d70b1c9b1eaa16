import { Link } from "@tanstack/react-router";
import { useState } from "react";
import { type Workspace, WorkspaceRole } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { lookMedia } from "~/pages/base/look-media.ts";
import { mineId } from "~/pages/repositories/places.ts";
import { filesPaneKey, type HomePanelSearch } from "~/pages/threads/tabs/home-search.ts";
import { useWorkspaceViewLinks } from "~/pages/threads/tabs/home-view.ts";
import { Button } from "~/pages/ui/button.tsx";
import { cardVariants } from "~/pages/ui/card-variants.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { Dialog, DialogDescription, DialogTitle } from "~/pages/ui/dialog.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { useMediaQuery } from "~/pages/ui/hooks.ts";
import { BackIcon, iconSize, ForwardIcon } from "~/pages/ui/icons.tsx";
import { listRowVariants } from "~/pages/ui/rows.tsx";
import { BotLookPicker } from "./bot-look-picker.tsx";
import { BotNameField } from "./bot-name-field.tsx";
import { BotPastWork } from "./bot-past-work.tsx";
import { useAgentChange } from "./use-agent-change.ts";

interface BotCardProps {
  readonly workspace: Workspace;
  readonly open: boolean;
  readonly onOpenChange: (open: boolean) => void;
}

type View = "card" | "look" | "work";

const botCardTitles = { look: "Customize your bot", work: "Past chats" } as const;

/** Who the workspace's bot is, with its look and its past work behind it. */
export function BotCard({ workspace, open, onOpenChange }: BotCardProps) {
  const [view, setView] = useState<View>("card");
  const name = workspace.agentName || "Zumo";
  const close = () => {
    setView("card");
    onOpenChange(false);
  };
  const isLook = view === "look";
  return (
    <Dialog size={isLook ? "screen" : "sm"} open={open} onOpenChange={close}>
      {view === "card" ? (
        <Card workspace={workspace} name={name} onShow={setView} onLeave={close} />
      ) : (
        <div
          className={cn(
            "flex flex-col gap-4",
            isLook && "mx-auto min-h-full w-full max-w-160 items-center px-4 pt-16 pb-8",
          )}
        >
          <Button
            variant="ghost"
            size="sm"
            className={isLook ? "absolute start-4 top-3 in-data-desktop:start-20" : "-ms-2 self-start"}
            onClick={() => setView("card")}
          >
            <BackIcon />
            {name}
          </Button>
          <DialogTitle display={isLook}>{botCardTitles[view]}</DialogTitle>
          {isLook ? (
            <BotLookPicker workspace={workspace} onSaved={() => setView("card")} />
          ) : (
            <BotPastWork workspaceId={workspace.id} onOpen={close} />
          )}
        </div>
      )}
    </Dialog>
  );
}

interface CardProps {
  readonly workspace: Workspace;
  readonly name: string;
  readonly onShow: (view: View) => void;
  /** The person follows a link. */
  readonly onLeave: () => void;
}

const personalityFile = "/.zumo/SOUL.md";
const memoryFolder = "/.zumo/memory";

function Card({ workspace, name, onShow, onLeave }: CardProps) {
  const naming = useAgentChange(workspace);
  const { view } = useWorkspaceViewLinks(workspace.id);
  const isAdmin = workspace.role === WorkspaceRole.ADMIN;
  const { clip, image } = lookMedia(workspace.agentAvatar, workspace.agentColor);
  const isStill = useMediaQuery("(prefers-reduced-motion: reduce)");
  return (
    <div className="grid justify-items-center gap-4 py-2 text-center">
      <video
        key={clip}
        src={isStill || !playsClearClips() ? undefined : clip}
        poster={image}
        autoPlay
        loop
        muted
        playsInline
        className="size-28 rounded-3xl object-cover"
      />
      {isAdmin && (
        <Button variant="ghost" size="sm" onClick={() => onShow("look")}>
          Edit look
        </Button>
      )}
      <DialogTitle display className={isAdmin ? "sr-only" : ""}>
        {name}
      </DialogTitle>
      {isAdmin && <BotNameField name={name} pending={naming.isPending} onSave={naming.mutate} />}
      <DialogDescription className="sr-only">Your organization’s bot</DialogDescription>
      <div className={groupClass}>
        <BotCardLink label="Personality" search={view(personalityFile)} onNavigate={onLeave} />
        <BotCardLink
          label="Memory"
          search={view(filesPaneKey, { project: mineId, folder: memoryFolder })}
          onNavigate={onLeave}
        />
      </div>
      <div className={groupClass}>
        <BotCardLink label={botCardTitles.work} onClick={() => onShow("work")} />
      </div>
      {naming.error && <ErrorNotice variant="banner" error={naming.error} className="w-full text-start" />}
    </div>
  );
}

const groupClass = cn(cardVariants({ surface: "flat", padding: "none" }), "w-full p-1");

type BotCardLinkProps = { readonly label: string } & (
  | { readonly search: HomePanelSearch; readonly onNavigate: () => void }
  | { readonly onClick: () => void }
);

/** Leads to something beside the chat, or to another view of the card. */
function BotCardLink({ label, ...way }: BotCardLinkProps) {
  const className = listRowVariants({ size: "large" });
  const content = (
    <>
      <span className="min-w-0 flex-1 truncate">{label}</span>
      <ForwardIcon size={iconSize.md} className="text-fg-tertiary" />
    </>
  );
  return "search" in way ? (
    <Link to="/" search={way.search} className={className} onClick={way.onNavigate}>
      {content}
    </Link>
  ) : (
    <button type="button" className={className} onClick={way.onClick}>
      {content}
    </button>
  );
}

/** Apple's engine shows the clip's clear parts in black. */
function playsClearClips(): boolean {
  return !navigator.vendor.startsWith("Apple");
}
