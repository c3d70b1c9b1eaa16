import type { Space, SpaceMember } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";

/** The others in a Space, as one text; empty when there are none. */
export function sharedWithNames({ members }: Pick<Space, "members">, userId: string): string {
  return members
    .filter((member) => member.userId !== userId)
    .map(personLabel)
    .join(", ");
}

export function personLabel({ name, email }: Pick<SpaceMember, "name" | "email">): string {
  return name || email;
}

const emailPattern = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;

export function isEmail(text: string): boolean {
  return emailPattern.test(text);
}
