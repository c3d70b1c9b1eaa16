/** Which of the five tone colours a name has: always the same one. */
export function toneOfName(name: string): number {
  let sum = 0;
  for (let index = 0; index < name.length; index += 1) sum += name.charCodeAt(index);
  return sum % 5;
}
