import { Link } from "@tanstack/react-router";
import { buttonVariants } from "~/pages/ui/button.tsx";
import type { Way } from "./ways.ts";

/** Leads to where the person can mend what stopped the agent. */
export function RunBlockerAction({ way }: { readonly way: Way }) {
  return (
    <Link to={way.to} className={buttonVariants({ variant: "primary", size: "xs" })}>
      {way.label}
    </Link>
  );
}
