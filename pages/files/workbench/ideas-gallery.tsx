import { useState } from "react";
import { prefersReducedMotion } from "~/pages/base/reduced-motion.ts";
import { chatDraftKey, readDraft, setDraft } from "~/pages/threads/data/drafts.ts";
import { Tabs } from "~/pages/ui/tabs.tsx";
import { toast } from "~/pages/ui/toast.tsx";
import { type Idea, ideaKindLabels, type IdeaKind, sampleIdeas } from "./ideas.ts";

const kinds = Object.entries(ideaKindLabels) as readonly (readonly [IdeaKind, string])[];

/** Requests to begin with. A picked one takes the place of what stands in the main chat's composer. */
export function IdeasGallery({ workspaceId }: { readonly workspaceId: string }) {
  return (
    <Tabs.Root defaultValue={kinds[0]![0]} className="@container h-full overflow-y-auto">
      <div className="sticky top-0 z-10 overflow-x-auto bg-panel px-4 py-3">
        <Tabs.List variant="pill" aria-label="Ideas">
          {kinds.map(([kind, label]) => (
            <Tabs.Tab key={kind} value={kind}>
              {label}
            </Tabs.Tab>
          ))}
        </Tabs.List>
      </div>
      {kinds.map(([kind]) => (
        <Tabs.Panel
          key={kind}
          value={kind}
          className="grid grid-cols-2 gap-x-3 gap-y-5 px-4 pb-6 @min-[36rem]:grid-cols-3 @min-[48rem]:grid-cols-4 @min-[64rem]:grid-cols-5 @min-[80rem]:grid-cols-6"
        >
          {sampleIdeas
            .filter((idea) => idea.kind === kind)
            .map((idea) => (
              <IdeaCard key={idea.id} idea={idea} onPick={() => draftIdea(workspaceId, idea)} />
            ))}
        </Tabs.Panel>
      ))}
    </Tabs.Root>
  );
}

/** The chat it is written into may not be the one on screen, so the person is told. */
function draftIdea(workspaceId: string, { prompt }: Idea): void {
  const key = chatDraftKey(workspaceId);
  const before = readDraft(key);
  setDraft(key, prompt);
  const isReplaced = before.trim() !== "" && before !== prompt;
  toast(isReplaced ? "Replaced the draft in your own chat" : "Written into your own chat", {
    id: "idea",
    action: isReplaced ? { label: "Undo", onClick: () => setDraft(key, before) } : undefined,
  });
}

/** The film of what the request makes plays while the pointer rests on the card. */
function IdeaCard({ idea, onPick }: { readonly idea: Idea; readonly onPick: () => void }) {
  const [isPointedAt, setPointedAt] = useState(false);
  return (
    <button
      type="button"
      onClick={onPick}
      onPointerEnter={() => setPointedAt(true)}
      onPointerLeave={() => setPointedAt(false)}
      className="group/idea flex min-w-0 flex-col gap-2 text-start"
    >
      <span className="relative aspect-square overflow-hidden rounded-xl bg-fill after:pointer-events-none after:absolute after:inset-0 after:rounded-xl after:shadow-ui-edge">
        <img src={idea.poster} alt="" loading="lazy" className="size-full object-cover" />
        {isPointedAt && !prefersReducedMotion() && (
          <video
            src={idea.clip}
            autoPlay
            muted
            loop
            playsInline
            aria-hidden
            className="absolute inset-0 size-full object-cover"
          />
        )}
      </span>
      <span className="min-w-0">
        <span className="block text-sm font-medium group-hover/idea:text-accent-fg">{idea.title}</span>
        <span className="line-clamp-2 text-xs text-fg-secondary">{idea.prompt}</span>
      </span>
    </button>
  );
}
