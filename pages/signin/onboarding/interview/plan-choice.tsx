/*
 * Shows each offered plan as a card, with a way to stay free below them. Choosing a card answers
 * with the plan's name for the transcript and its id for the service, which is also how the
 * interview finds the plan to pay for.
 */
import type { InterviewQuestion } from "~/packages/api/gen/zumo/user/v1/user_pb.ts";
import { Badge } from "~/pages/ui/badge.tsx";
import { Button } from "~/pages/ui/button.tsx";
import { formatPlanPrice } from "~/pages/ui/money.ts";
import { ChoiceCard } from "./choice-card.tsx";
import type { OfferedPlan } from "./offered-plans.ts";
import type { OnAnswer } from "./on-answer.ts";

interface PlanChoiceProps {
  readonly question: InterviewQuestion;
  readonly offered: readonly OfferedPlan[];
  readonly onAnswer: OnAnswer;
}

export function PlanChoice({ question, offered, onAnswer }: PlanChoiceProps) {
  return (
    <div className="flex flex-col items-start gap-2">
      <div className="grid w-full gap-2">
        {offered.map(({ id, name, plan }) => {
          // The service names the plan it recommends by id. If no offered plan has that id, no
          // card gets the badge or the reason.
          const isForYou = id === question.recommendedPlan;
          return (
            <ChoiceCard
              key={id}
              title={`${name} · ${formatPlanPrice(plan)}`}
              badge={isForYou && <Badge tone="accent">For you</Badge>}
              detail={isForYou ? question.planReason : undefined}
              onChoose={() => onAnswer(name, id)}
            />
          );
        })}
      </div>
      <Button size="sm" round variant="ghost" onClick={() => onAnswer("Free for now", "free")}>
        Free for now
      </Button>
    </div>
  );
}
