/** Who makes Zumo, and where its other app is found. */
export const maker = {
  name: "Brindlex",
  site: "brindlex.example",
  href: "https://brindlex.example",
  otherApp: "Brindlex Notes",
} as const;

export const copyrightNotice = `© 2026 ${maker.name}`;

export const jobsAddress = "jobs@zumo.example";
