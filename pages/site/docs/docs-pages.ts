/** The articles in the order in which they are read, with the titles of their sections. */
export const docsPageList = [
  {
    title: "Introduction",
    path: "/docs",
    sections: ["Start here", "Get in touch", "More to come"],
  },
  {
    title: "Sign in",
    path: "/docs/sign-in",
    sections: [
      "Use the invited email address",
      "Sign in with an email code",
      "Choose an organization",
      "Where you can use Zumo",
    ],
  },
  {
    title: "Your organization",
    path: "/docs/workspaces",
    sections: [
      "Organizations and Spaces",
      "Create or join an organization",
      "Switch organizations",
      "Manage your organization",
      "If you have no organization",
    ],
  },
  {
    title: "Invite your team",
    path: "/docs/invitations",
    sections: [
      "Invite people to your organization",
      "The invitation email",
      "Accept an invitation",
      "Expired and canceled invitations",
      "Member limits",
      "Change a role or remove a member",
      "Leave an organization",
    ],
  },
] as const;

export type DocsPage = (typeof docsPageList)[number];

/** Where a link to a section leads. */
export function docsSectionAnchor(title: string): string {
  return title.toLowerCase().replaceAll(" ", "-");
}

/** The page at an address with its neighbours in reading order. */
export function docsPageAt(pathname: string): {
  readonly current?: DocsPage | undefined;
  readonly previous?: DocsPage | undefined;
  readonly next?: DocsPage | undefined;
} {
  const index = docsPageList.findIndex(({ path }) => path === pathname.replace(/\/$/, ""));
  if (index < 0) return {};
  return { current: docsPageList[index], previous: docsPageList[index - 1], next: docsPageList[index + 1] };
}
