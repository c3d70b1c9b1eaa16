/**
 * Holds the text of the research page: full drafts first, then short notes on releases to come.
 * The page shows both lists in the order written here. A draft's summary appears in the overview
 * row and its paragraphs in the article below, so neither should count on the reader having just
 * seen the other. The id becomes the article's anchor on the page. It therefore has to be unique
 * and fit for a URL fragment, and renaming one breaks links that people have kept to that article.
 */
export const researchDrafts = [
  {
    id: "durable-workspaces",
    title: "A workspace that outlives the agent",
    category: "Systems",
    summary: "What changes when a project no longer lives and dies with the machine that works on it.",
    paragraphs: [
      "Most agents work in a place that disappears with them. When the run ends or the machine is replaced, so does everything that wasn’t handed over. Creative projects last for weeks and pass through many hands, so we separate the project’s lifetime from that of the machines and runs that work on it.",
      "The project lives in a shared, versioned filesystem with ordinary paths and a history of its own. Agents execute in a sandbox that mounts it. Tools see plain files, and a sandbox can be thrown away at any moment without loss.",
      "This also changes how an agent explores. It can try a direction on a branch, show the result, and have it reviewed before anything is kept. What isn’t kept costs nothing to forget.",
    ],
  },
  {
    id: "tool-decisions",
    title: "Evaluating the decisions between tool calls",
    category: "Evals",
    summary: "A good result doesn’t prove that an agent took a good path to it.",
    paragraphs: [
      "An agent that delivers the right file may still have spent money it wasn’t given, or overwritten work it didn’t understand. We judge agents by their path as well as by their result: each of our cases makes explicit who may decide what, and what a wrong decision would cost.",
      "Many of these decisions are about asking. An agent that asks at every step is no help, and one that never asks is a risk. We measure whether it asks at the point where an answer would change what happens next.",
      "The hardest cases are about recovery. A request was sent, the connection broke, and nobody knows whether the action took place. We look at what the agent does then: whether it finds out before it tries again, and whether it says so.",
    ],
  },
  {
    id: "agent-built-software",
    title: "When an agent’s output becomes software",
    category: "Engineering",
    summary: "Generated tools need what every other tool needs once people rely on them.",
    paragraphs: [
      "Agents write small tools all the time: a page to compare versions, a form to collect notes. Some of them turn out to be useful, and people keep using them. From then on they need an address, access controls, data that persists, and a way to be updated.",
      "We treat the running version and the next one as two things. The agent can change the tool and show a preview, while people go on using the version they know.",
      "Publishing then swaps the program and leaves the records alone. A review page can get a better layout in the middle of a review, and no comment is lost.",
    ],
  },
] as const;

/**
 * These have no id and no paragraphs, because the page shows them as cards that lead nowhere. The
 * title is the React key, so two releases can't share one. The page itself adds "Preview" and
 * "Release in preparation" to every card, so an entry can't say here that it has been released.
 * That would take a change to the page as well.
 */
export const researchReleases = [
  {
    title: "Tool-use evaluation suite",
    category: "Evals",
    summary: "Cases for the permission, approval and recovery decisions in agent workflows.",
  },
  {
    title: "Task trajectories",
    category: "Data",
    summary: "Structured examples of the steps, tool results and decisions behind a task.",
  },
  {
    title: "Models for agent work",
    category: "Models",
    summary: "Models for the reasoning and the tool decisions that real work needs.",
  },
] as const;
