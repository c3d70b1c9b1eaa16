import type { WorkspacePerson } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";

/** Somebody of the organization, or whoever has the address. */
export interface PickedPerson {
  readonly email: string;
  readonly person?: WorkspacePerson;
}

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
