import type { Cloud } from "./cloud.ts";
import type { MailRecord } from "./records.ts";

const keptMails = 100;

/** Puts a mail into the outbox, where people and tests read it instead of an inbox. */
export function sendMail(cloud: Cloud, mail: Omit<MailRecord, "sentAt">): void {
  cloud.state.mails = [...cloud.state.mails, { ...mail, sentAt: cloud.now() }].slice(-keptMails);
  cloud.changed();
  cloud.tell(`Mail to ${mail.to}: ${mail.subject}: ${mail.code ?? mail.link ?? mail.text}`);
}
