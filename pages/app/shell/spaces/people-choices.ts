/*
 * Decides what the people picker lists for a typed text and, when that is nothing, which sentence
 * explains it. Both functions take the same text and situation and normalize the query alike, so
 * the explanation fits the list. They are pure: the picker calls them while rendering with the
 * people, picks and invitations it has at that moment.
 */
import { searchKey } from "~/packages/agreed/search-key.ts";
import type { WorkspacePerson } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { isEmail, personLabel } from "~/pages/threads/data/space-people.ts";
import type { PickedPerson } from "./picked-people.ts";

interface Situation {
  readonly people: readonly WorkspacePerson[];
  readonly userId: string;
  readonly isAdmin: boolean;
  readonly chosen: readonly PickedPerson[];
  /** Whoever is in the Space already. */
  readonly excluded: readonly string[];
  /** Addresses with an invitation that still holds. */
  readonly invited: readonly string[];
}

export function pickedText({ email, person }: PickedPerson): string {
  return person ? personLabel(person) : email;
}

/** What the picker offers for a text, the best first. */
export function peopleChoices(text: string, situation: Situation): readonly PickedPerson[] {
  const query = text.trim().toLowerCase();
  const sought = searchKey(query);
  const { people, userId, isAdmin, chosen, excluded, invited } = situation;
  // Leaves out the person picking and the Space's members. People already chosen stay in, so the
  // list can show them as selected.
  const candidates = people.filter((one) => one.userId !== userId && !excluded.includes(one.userId));
  // Takes in all people of the organization, even those filtered out above. Otherwise an admin who
  // types a member's address would be offered an invitation for someone who is already there.
  const known = [...chosen.map(({ email }) => email), ...invited, ...people.map(({ email }) => email)].map(
    (email) => email.toLowerCase(),
  );
  const mayInvite = isAdmin && isEmail(query) && !known.includes(query);
  // Lifts the owner of a fully typed address above others whose name or address merely contains
  // it. The sort is stable, so the rest keep their order.
  const isExact = ({ email }: WorkspacePerson) => email.toLowerCase() === query;
  return [
    ...(mayInvite ? [{ email: query }] : []),
    ...candidates
      .toSorted((one, other) => Number(isExact(other)) - Number(isExact(one)))
      .filter(({ name, email }) => [name, email].some((words) => searchKey(words).includes(sought)))
      .map((person) => ({ email: person.email, person })),
  ];
}

/** Why the picker has nothing to offer. */
export function noChoiceText(text: string, situation: Situation): string {
  const query = text.trim().toLowerCase();
  const { people, userId, isAdmin, chosen, excluded, invited } = situation;
  const isQuery = (email: string) => email.toLowerCase() === query;
  // Searches everyone, including the person picking and the members, because those are the cases
  // the next two lines explain.
  const owner = people.find(({ email }) => isQuery(email));
  if (owner?.userId === userId) return "You’re in the Space already.";
  if (owner && excluded.includes(owner.userId)) return `${owner.email} is in the Space already.`;
  if (invited.some(isQuery)) return `${query} is invited already.`;
  if (chosen.some(({ email }) => isQuery(email))) return `${query} is added already.`;
  // Reached when the text is no address known here. The hint about email goes to admins alone,
  // since others are never offered an invitation.
  return isAdmin
    ? "No one in your organization matches. Type their email to invite them."
    : "No one in your organization matches.";
}
