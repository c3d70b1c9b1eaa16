import type { PickedPerson } from "./people-choices.ts";

interface Recipients {
  readonly userIds: string[];
  readonly emails: string[];
}

/** How the service is told of chosen people. */
export function recipients(picked: readonly PickedPerson[]): Recipients {
  return {
    userIds: picked.flatMap(({ person }) => (person ? [person.userId] : [])),
    emails: picked.flatMap(({ person, email }) => (person ? [] : [email])),
  };
}
