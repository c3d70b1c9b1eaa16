import type { User } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";

/** What to call somebody who hasn't been asked yet. */
export function nameOf(user: Pick<User, "name" | "email"> | undefined): string {
  return user?.name.trim() || user?.email.split("@")[0] || "";
}
