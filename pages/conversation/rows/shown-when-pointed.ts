/** For what a message offers: there on touch screens, else while the message is pointed at or has focus in it. */
export const shownWhenPointed =
  "transition-opacity pointer-fine:opacity-0 pointer-fine:group-focus-within/message:opacity-100 pointer-fine:group-hover/message:opacity-100";
