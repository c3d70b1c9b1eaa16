/** What a chat says while its turn waits for something other than the person. */
export const waitingTexts: Readonly<Partial<Record<string, string>>> = {
  connection: "Waiting for you to connect the app it asked for.",
  subagents: "Waiting for tasks to finish.",
  computer: "Waiting for a computer.",
  command: "Waiting for a command to finish.",
  media: "Waiting for the images and clips to be made.",
  retry: "Waiting to retry the model.",
  capacity: "Waiting for room to run.",
  drain: "Picking up again in a moment.",
};
