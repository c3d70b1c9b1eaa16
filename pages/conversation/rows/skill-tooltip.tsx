import { useQuery } from "@tanstack/react-query";
import { type RefObject, useEffect, useState } from "react";
import { createPortal } from "react-dom";
import { chatSkillsQuery } from "~/pages/message-editor/mention-menu-items.ts";

interface SkillTooltipProps {
  readonly workspaceId: string;
  readonly sessionId: string;
  /** The conversation with the mentions. */
  readonly thread: RefObject<HTMLElement | null>;
}

interface PointedSkill {
  readonly name: string;
  readonly chip: DOMRect;
}

const widthPx = 240;
const marginPx = 8;
const gapPx = 6;

/** Tells what a skill does to whoever points at a mention of it. */
export function SkillTooltip({ workspaceId, sessionId, thread }: SkillTooltipProps) {
  const skill = usePointedSkill(thread);
  const { data } = useQuery({
    ...chatSkillsQuery(workspaceId, sessionId),
    enabled: skill !== undefined && workspaceId !== "",
  });
  const description = skill && data?.skills.find(({ name }) => name === skill.name)?.description;
  if (!description) return null;
  const { left, top } = skill.chip;
  return createPortal(
    <div
      role="tooltip"
      style={{
        left: Math.max(marginPx, Math.min(left, window.innerWidth - widthPx - marginPx)),
        bottom: window.innerHeight - top + gapPx,
        width: widthPx,
      }}
      className="pointer-events-none fixed z-popup grid animate-fade gap-0.5 rounded-lg bg-tooltip px-3 py-2 text-xs text-white shadow-ui-overlay"
    >
      <span className="text-white/60">Skill</span>
      <span className="line-clamp-5">{description}</span>
    </div>,
    document.body,
  );
}

function usePointedSkill(thread: RefObject<HTMLElement | null>): PointedSkill | undefined {
  const [skill, setSkill] = useState<PointedSkill>();
  useEffect(() => {
    const end = new AbortController();
    const { signal } = end;
    const hide = (): void => setSkill(undefined);
    const point = ({ target }: Event): void => {
      const chip = target instanceof Element ? target.closest<HTMLElement>("[data-skill]") : null;
      const name = chip?.dataset["skill"];
      setSkill((before) => {
        if (!chip || !name) return undefined;
        return before?.name === name ? before : { name, chip: chip.getBoundingClientRect() };
      });
    };
    thread.current?.addEventListener("pointerover", point, { signal });
    thread.current?.addEventListener("pointerleave", hide, { signal });
    window.addEventListener("pointerdown", hide, { signal, capture: true });
    window.addEventListener("scroll", hide, { signal, capture: true });
    return () => end.abort();
  }, [thread]);
  return skill;
}
