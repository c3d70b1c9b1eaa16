/**
 * Holds the questions and answers about pricing as plain strings, in reading order. The site's
 * page table maps them into the FAQPage data of the pricing page, one Question for each entry, so
 * an edit here also changes what search engines are given. Figures such as $20 a month, 15 members
 * and 180 days are written into the text and not taken from the plan prices. When a price or limit
 * changes, these sentences have to be changed by hand.
 */
export const pricingQuestions = [
  {
    question: "How does usage work?",
    answer:
      "Your plan comes with credits, which everyone in your organization shares. Agents spend them on the models and computers that a piece of work needs, and Settings shows what each task used. On a paid plan the credits are filled up every month.",
  },
  {
    question: "How does the $1 week work?",
    answer:
      "Your first week of Starter costs $1. After that week the plan goes on for $20 a month, until you cancel.",
  },
  {
    question: "Do I pay per seat?",
    answer: "No. One plan covers your whole organization, with up to 15 members and one shared balance.",
  },
  {
    question: "Can I use my own Claude Code or Codex?",
    answer:
      "Yes, on every plan. Connect your Mac, and Zumo can hand work to the coding agents that are installed and signed in there. What they do runs on your own account and uses no credits.",
  },
  {
    question: "What happens if I run out of credits?",
    answer:
      "Work that needs credits stops and waits, and nothing made so far is lost. Buy extra credits, choose a larger plan, or wait until your credits are filled up again.",
  },
  {
    question: "How long are files kept on the Free plan?",
    answer:
      "For as long as somebody uses the organization. If nobody does for 180 days, its files are deleted. We write to its admins 30 and 7 days before, and the files can be restored for 7 days after.",
  },
  {
    question: "Can I cancel any time?",
    answer:
      "Yes, in Settings under Billing. Your plan stays as it is until the end of the time that you have paid for.",
  },
] as const;
