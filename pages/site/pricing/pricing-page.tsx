import { type MouseEvent, useRef } from "react";
import { prefersReducedMotion } from "~/pages/base/reduced-motion.ts";
import { Button } from "~/pages/ui/button.tsx";
import { SectionTitle } from "../pieces/headings.tsx";
import { InfoPage } from "../pieces/info-page.tsx";
import type { SitePage } from "../site-page.ts";
import { PricingFaq } from "./pricing-faq.tsx";
import { PricingPlans } from "./pricing-plans.tsx";
import { pricingQuestions } from "./pricing-questions.ts";

export const pricingPage: SitePage = {
  title: "Pricing | Zumo",
  description: "Start free, or try Starter for $1. Plans for teams of every size.",
  jsonLd: {
    "@type": "FAQPage",
    mainEntity: pricingQuestions.map(({ question, answer }) => ({
      "@type": "Question",
      name: question,
      acceptedAnswer: { "@type": "Answer", text: answer },
    })),
  },
  component: PricingPage,
};

function PricingPage() {
  const plans = useRef<HTMLDivElement>(null);
  const backToPlans = (event: MouseEvent) => {
    event.preventDefault();
    window.scrollTo({ top: 0, behavior: prefersReducedMotion() ? "instant" : "smooth" });
    plans.current?.focus({ preventScroll: true });
  };
  return (
    <InfoPage title="Pricing" description="One plan for your whole team, with one shared balance.">
      <div ref={plans} id="plans" tabIndex={-1}>
        <PricingPlans />
      </div>
      <section aria-labelledby="pricing-faq-title" className="mx-auto mt-24 max-w-2xl">
        <SectionTitle id="pricing-faq-title" text="Frequently asked questions" className="mb-8 text-center" />
        <PricingFaq questions={pricingQuestions} />
      </section>
      <section aria-label="Choose your plan" className="mt-24 flex flex-col items-center gap-6 text-center">
        <p className="text-4xl font-semibold">Ready to start?</p>
        <Button size="lg" render={<a href="#plans" />} onClick={backToPlans}>
          Choose your plan
        </Button>
      </section>
    </InfoPage>
  );
}
