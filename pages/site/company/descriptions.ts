import { jobsAddress } from "../maker.ts";

/** What these pages say of themselves, on the page and to search engines. */
export const downloadPageDescription = "The newest Zumo for Macs with Apple silicon on macOS 26 or later.";
export const teamPageDescription = "Zumo gives everyone on your team their own creative agent.";
export const joinUsDescription = `Want to help build a creative computer for everyone? Write to us at ${jobsAddress}.`;
