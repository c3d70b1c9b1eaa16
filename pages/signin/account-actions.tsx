import { Link } from "@tanstack/react-router";
import { Button } from "~/pages/ui/button.tsx";
import type { SignOutAction } from "./use-sign-out.tsx";

interface Props {
  readonly leave: Omit<SignOutAction, "error">;
}

/** What a person can do about who they are before they are in an organization. */
export function AccountActions({ leave }: Props) {
  return (
    <>
      <Button variant="ghost" size="sm" render={<Link to="/settings/account" />}>
        Your account
      </Button>
      <Button variant="ghost" size="sm" pending={leave.isPending} onClick={leave.signOut}>
        Sign out
      </Button>
      {leave.question}
    </>
  );
}
