/** What people can do on a notification itself. */
interface Offer {
  /** They may allow or deny there what the agent asks for. */
  readonly decides?: true;
  /** They may write there; this stands in the empty field. */
  readonly reply?: string;
  /** Their reply answers the agent's question. Any other is a message to the chat. */
  readonly answers?: true;
}

const offers: Readonly<Record<string, Offer>> = {
  approval: { decides: true },
  budget_ask: { decides: true },
  question: { reply: "Answer", answers: true },
  agent_reply: { reply: "Reply" },
};

/** A notification of a kind that isn't known yet only opens its place. */
export function offerOf(kind: string): Offer {
  return Object.hasOwn(offers, kind) ? offers[kind]! : {};
}
