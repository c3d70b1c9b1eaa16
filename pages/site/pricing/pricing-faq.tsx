import { Accordion } from "@base-ui/react/accordion";
import { AddIcon, iconSize } from "~/pages/ui/icons.tsx";

interface PricingFaqProps {
  readonly questions: readonly { readonly question: string; readonly answer: string }[];
}

/** Closed answers can still be found by the browser's search, which opens them. Without scripts, all stand open. */
export function PricingFaq({ questions }: PricingFaqProps) {
  return (
    <Accordion.Root multiple hiddenUntilFound className="border-t border-line">
      {questions.map(({ question, answer }) => (
        <Accordion.Item key={question} value={question} className="border-b border-line">
          <Accordion.Header>
            <Accordion.Trigger className="group flex w-full items-center justify-between gap-6 py-5 text-start text-base font-medium transition-colors over:text-accent-fg">
              {question}
              <AddIcon
                size={iconSize.lg}
                aria-hidden
                className="text-fg-tertiary transition-[rotate] duration-slow group-data-panel-open:rotate-45"
              />
            </Accordion.Trigger>
          </Accordion.Header>
          <Accordion.Panel className="h-(--accordion-panel-height) overflow-hidden transition-[height,opacity] duration-slow data-ending-style:h-0 data-ending-style:opacity-0 data-starting-style:h-0 data-starting-style:opacity-0 noscript:h-auto! noscript:opacity-100!">
            <p className="pe-10 pb-6 text-base/7 text-fg-secondary">{answer}</p>
          </Accordion.Panel>
        </Accordion.Item>
      ))}
    </Accordion.Root>
  );
}
