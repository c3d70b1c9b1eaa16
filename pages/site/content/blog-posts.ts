/**
 * Holds the blog posts as plain data, from which the index takes its entries and the post page its
 * head data. A new post is a new element of the array, placed where it should appear in the list.
 */
export interface BlogPost {
  /**
   * Ends the post's address and identifies it in lists, so it must be unique. Changelog entries
   * name a post by the same string.
   */
  readonly slug: string;
  readonly title: string;
  /** ISO date */
  readonly date: string;
  /**
   * Written by hand, not derived from the date: "2026-11-03" goes with "November 3, 2026", and
   * both must change together.
   */
  readonly dateLabel: string;
  readonly author: string;
  /**
   * Serves both as the teaser in the index and as the description in the page's head.
   */
  readonly summary: string;
  /** Markdown */
  readonly body: string;
}

export const blogPosts: readonly BlogPost[] = [
  {
    slug: "meet-your-new-creative-team",
    title: "Meet your new creative team",
    date: "2026-11-03",
    dateLabel: "November 3, 2026",
    author: "Mara Lindqvist",
    summary: "Today we're launching Zumo, a creative team of AI agents with a computer built for the work.",
    body: `**Creative work deserves more than a chat window.**

A film edit, a product shoot or a 3D scene is never one answer. It is a folder of sources, a dozen tools and a hundred decisions, most of them made while looking at the last one.

An agent that is to help with such work needs what every person in a studio has: a place for the files, tools that keep running, and a way to show what it made and take notes on it. So we built it a computer.

**ZmFS** keeps every version of every file, however large, and lets people and agents work in the same folders without overwriting each other.

**ZumoScript** lets an agent say what a whole production does, so that it can be run again with other material.

**zmd** is where agents do their work, in the cloud or on your own Mac, and it never loses track of a job.

Hand something off today. Then tell us what came back.`,
  },
];
