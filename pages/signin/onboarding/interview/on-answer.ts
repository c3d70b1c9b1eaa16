/** What the transcript shows, what the service is sent when that differs, and whom the person invites. */
export type OnAnswer = (shown: string, sent?: string, emails?: readonly string[]) => void;
