const turnMs = 100;
const lettersPerTurn = 100_000;
/** Even the shortest message takes the app some time. */
const leastLetters = 2500;

/**
 * Passes messages on no faster than the app can read them beside all else that it does: a page may send without end. The
 * rest waits here, in the page's own process. The function tells how many letters it has passed on.
 */
export function createPacer(passOn: (message: unknown) => number): (message: unknown) => void {
  const waiting: unknown[] = [];
  let room = lettersPerTurn;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const passWaiting = (): void => {
    while (waiting.length > 0 && room > 0) room -= Math.max(leastLetters, passOn(waiting.shift()));
    if (room < lettersPerTurn) timer ??= setTimeout(beginTurn, turnMs);
  };
  const beginTurn = (): void => {
    timer = undefined;
    room = lettersPerTurn;
    passWaiting();
  };
  return (message) => {
    waiting.push(message);
    passWaiting();
  };
}
