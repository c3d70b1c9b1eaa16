import type { ReactNode } from "react";
import { ExactText } from "~/pages/ui/exact-text.tsx";
import { AskCard } from "../sheet/ask-card.tsx";

interface ConsentCardProps {
  readonly from: string;
  readonly question: string;
  readonly enter: boolean;
  readonly children: ReactNode;
}

/** Asks for leave to do something. */
export function ConsentCard({ question, ...card }: ConsentCardProps) {
  return <AskCard {...card} label={question} question={<ExactText>{question}</ExactText>} />;
}

/** What else there is to say about it. */
export function ConsentLine({ children }: { readonly children: string }) {
  return (
    <p>
      <ExactText>{children}</ExactText>
    </p>
  );
}
