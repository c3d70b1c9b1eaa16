import { Code } from "@connectrpc/connect";
import { refusal } from "./refusal.ts";

/** An address as it is kept, whatever capitals and spaces were typed. */
export function normalAddress(typed: string): string {
  return typed.trim().toLowerCase();
}

/** Does the same, and refuses what is no address. */
export function checkedAddress(typed: string): string {
  const address = normalAddress(typed);
  if (!/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(address))
    throw refusal(Code.InvalidArgument, "Enter an email address, such as name@example.com.");
  return address;
}
