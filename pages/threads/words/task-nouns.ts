/** What the person calls the agent's tasks. */
export const taskNouns = { one: "chat", many: "chats", One: "Chat", Many: "Chats" } as const;
