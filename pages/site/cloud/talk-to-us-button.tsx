/*
 * A mail button whose subject names the service, or "Zumo Cloud" without one.
 */
import { MailButton } from "../pieces/links.tsx";

export function TalkToUsButton({ service = "Zumo Cloud" }: { readonly service?: string }) {
  return <MailButton subject={service}>Talk to us</MailButton>;
}
