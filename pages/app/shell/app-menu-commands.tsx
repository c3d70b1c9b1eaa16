/** Answers the application menu's commands. */
export function AppMenuCommands() {
  return null;
}
