import { type ReactNode, useEffect, useRef } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { fitToVisualViewport } from "./visual-viewport.ts";

export type OnboardingStep = "unbox" | "name" | "customize" | "interview";

interface OnboardingFrameProps {
  readonly step: OnboardingStep;
  readonly corner: ReactNode;
  /** Stands over the bot. */
  readonly above?: ReactNode;
  /** The bot, in a box of its own. */
  readonly stage: ReactNode;
  readonly below?: ReactNode;
  /** Takes the middle while the bot steps aside. */
  readonly interview?: ReactNode;
}

/**
 * As wide as the rest of the step leaves it high. Beside the talk, which is 560 px wide, the bot and its notes share
 * what is left of the window.
 */
const stageWidths: Readonly<Record<OnboardingStep, string>> = {
  unbox: "w-[min(480px,100vw,(100dvh-360px)*4/3)]",
  name: "w-[min(480px,100vw,(100dvh-360px)*4/3)]",
  customize: "w-[clamp(200px,(100dvh-500px)*4/3,400px)]",
  interview: "w-40 lg:w-[min(480px,(100vw-560px)/2)]",
};

/** The page on which a person and their bot meet. The bot stays in sight from step to step. */
export function OnboardingFrame({ step, corner, above, stage, below, interview }: OnboardingFrameProps) {
  const root = useRef<HTMLDivElement>(null);
  useEffect(() => (root.current ? fitToVisualViewport(root.current) : undefined), []);
  const isInterview = step === "interview";
  // As high over the bot as under it, so that the bot stands still while the steps change.
  const beside = cn(
    "flex w-full shrink-0 flex-col items-center px-4",
    step !== "customize" && "h-28",
    isInterview && "invisible max-lg:hidden",
  );
  return (
    <div
      ref={root}
      className="fixed inset-x-0 top-(--seen-top,0px) flex h-(--seen,100dvh) flex-col overflow-clip bg-canvas"
    >
      <header className="titlebar-drag z-10 flex h-14 shrink-0 items-start justify-end px-4 pt-3">
        {corner}
      </header>
      <main className="relative flex min-h-0 flex-1 flex-col">
        <div
          className={cn(
            "flex min-h-0 flex-col items-center justify-center-safe gap-6 overflow-x-clip overflow-y-auto pb-8 transition-[translate] duration-slow [scrollbar-width:none] lg:absolute lg:inset-0",
            isInterview ? "shrink-0 max-lg:pb-4 lg:-translate-x-[calc(25vw+140px)]" : "flex-1",
          )}
        >
          <div inert={isInterview} className={cn(beside, "justify-end")}>
            {above}
          </div>
          <div
            className={cn("relative aspect-4/3 shrink-0 transition-[width] duration-slow", stageWidths[step])}
          >
            {stage}
          </div>
          <div inert={isInterview} className={beside}>
            {below}
          </div>
        </div>
        {interview}
      </main>
    </div>
  );
}
