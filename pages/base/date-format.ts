/**
 * Writes dates as the options say, in the person's own language unless another is given. The formatter is made when it is
 * first needed, which takes a moment, and anew wherever the computer has travelled: it keeps the time zone of its making.
 */
export function dateFormat(
  options: Intl.DateTimeFormatOptions,
  language?: string,
): (date: Date | number) => string {
  let made: { readonly offset: number; readonly format: Intl.DateTimeFormat } | undefined;
  return (date) => {
    const offset = new Date().getTimezoneOffset();
    if (made?.offset !== offset) made = { offset, format: new Intl.DateTimeFormat(language, options) };
    return made.format.format(date);
  };
}
