let isShown = false;

/** From now on a person at the terminal reads what a desktop would show. Tests look at the surfaces instead. */
export function showInTerminal(): void {
  isShown = true;
}

export function tellInTerminal(text: string): void {
  if (isShown) console.log(text);
}
