/** The public site's address, which canonical links and structured data are built from. */
export const siteOrigin = "https://zumo.example";

/**
 * Each href is a whole URL because it leads off the site. The list is a read-only tuple, so it can
 * be mapped but not added to.
 */
export const siteSocialLinks = [
  { label: "X", href: "https://x.com/zumo" },
  { label: "Instagram", href: "https://www.instagram.com/zumo" },
  { label: "GitHub", href: "https://github.com/zumo" },
] as const;

/**
 * The const assertion keeps "to" a literal path instead of a plain string, so typed links can
 * check it against the routes.
 */
export const apiProductEntry = {
  name: "Zumo API",
  to: "/api",
  description: "Give your product a creative agent that edits, designs and builds with real tools.",
} as const;

/**
 * Keyed by service, so code can pick one entry by name, with the key checked by the compiler. Each
 * path ends in its entry's key, which is a convention kept by hand.
 */
export const cloudServiceEntries = {
  gateway: {
    name: "Gateway",
    to: "/cloud/gateway",
    description: "One door to the models that creative work needs, with one bill.",
  },
  workflows: {
    name: "Workflows",
    to: "/cloud/workflows",
    description: "Long creative jobs that pick up where they stopped.",
  },
  storage: {
    name: "Storage",
    to: "/cloud/storage",
    description: "A file system that keeps every version of large creative files.",
  },
  computers: {
    name: "Computers",
    to: "/cloud/computers",
    description: "Cloud computers with the tools that agents edit, render and build with.",
  },
  artifacts: {
    name: "Artifacts",
    to: "/cloud/artifacts",
    description: "Finished work, delivered with everything that went into it.",
  },
} as const;

/**
 * The answers are prose and compute nothing, so they must be changed along with the plans they
 * describe. The one on the Free plan has its exact periods in the privacy policy: 180 days without
 * use, with emails 30 and 7 days before.
 */
export const pricingQuestions = [
  {
    question: "How do usage and credits work?",
    answer:
      "Every plan comes with credits each month. Your agents spend them on the models and computers that a piece of work needs, and you see what each task used.",
  },
  {
    question: "How does the first-week offer work?",
    answer:
      "Your first week costs less than the plan’s monthly price. After it, the plan renews at that monthly price until you cancel.",
  },
  {
    question: "Are plans priced per seat?",
    answer: "No. A plan belongs to your organization, and everyone in it shares the plan’s credits.",
  },
  {
    question: "Can I use my own coding agents?",
    answer:
      "Yes. Connect your Mac, and Zumo can hand work to the coding agents that are installed and signed in there.",
  },
  {
    question: "What happens when credits run out?",
    answer:
      "Running work stops at a safe point and waits. Buy more credits, change your plan, or wait for the next month.",
  },
  {
    question: "How long are files kept on the Free plan?",
    answer:
      "As long as you use Zumo. If your organization is inactive, we write to you before anything is removed.",
  },
  {
    question: "Can I cancel at any time?",
    answer: "Yes. Your plan then stays as it is until the end of the month you paid for.",
  },
] as const;

/**
 * States the system requirement in words only, so raising the minimum means editing this text.
 */
export const downloadPageDescription = "The newest Zumo for Macs with Apple silicon on macOS 26 or later.";
export const teamPageDescription = "Zumo gives everyone on your team their own creative agent.";
/**
 * The mail address is written out inside the sentence and isn't taken from jobsAddress, so a new
 * address has to be changed in both places.
 */
export const joinUsDescription =
  "If you make things and like building tools for others who do, write to jobs@zumo.example.";
