/** The registry of services that people can connect. */
export const outsideServices = [
  { id: "calendar", name: "Calendar", description: "Sees your appointments and plans around them." },
  { id: "mail", name: "Mail", description: "Reads the threads you point it to and drafts replies." },
  { id: "boards", name: "Boards", description: "Keeps your project boards up to date." },
  { id: "drive", name: "Cloud drive", description: "Finds and saves files in your drive." },
] as const;
