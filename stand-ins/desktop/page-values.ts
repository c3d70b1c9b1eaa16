// Values cross between the page's code and the preload script as descriptions: functions travel as numbers,
// and each side makes calls of them.

type Description =
  | { readonly kind: "function"; readonly id: number }
  | { readonly kind: "object"; readonly members: readonly (readonly [string, Description])[] }
  | { readonly kind: "value"; readonly value: unknown };

interface Call {
  readonly id: number;
  readonly args: readonly Description[];
}

type Callable = (...args: unknown[]) => unknown;

/** What the two sides tell each other. */
interface Told {
  readonly "call-page": Call;
  readonly "call-preload": Call;
  readonly expose: { readonly name: string; readonly api: Description };
  readonly open: string;
  /** The page is about to record, or looks whether it may. */
  readonly ask: PermissionQuestion;
  /** The browser knows the answer now. */
  readonly answered: Answered;
}

export interface Answered {
  readonly id: number;
  readonly isSilent: boolean;
}

export interface PermissionQuestion {
  readonly id: number;
  readonly kind: "record" | "look";
  readonly mediaTypes: readonly ("audio" | "video")[];
}

/** Events on the window reach both sides; the secret in their names keeps other code out. */
export function otherSide(secret: string) {
  return {
    tell: <Name extends keyof Told>(name: Name, detail: Told[Name]): void => {
      window.dispatchEvent(new CustomEvent(`${secret}:${name}`, { detail }));
    },
    hear: <Name extends keyof Told>(name: Name, listener: (detail: Told[Name]) => void): void => {
      window.addEventListener(`${secret}:${name}`, (event) =>
        listener((event as CustomEvent<Told[Name]>).detail),
      );
    },
  };
}

/** One side's functions and the way to call those of the other. */
export function valuesAcross(callOther: (call: Call) => void) {
  const functions = new Map<number, Callable>();

  function describe(value: unknown): Description {
    if (typeof value === "function") {
      const id = functions.size + 1;
      functions.set(id, value as Callable);
      return { kind: "function", id };
    }
    if (value && Object.getPrototypeOf(value) === Object.prototype)
      return {
        kind: "object",
        members: Object.entries(value).map(([key, one]) => [key, describe(one)] as const),
      };
    return { kind: "value", value };
  }

  function build(description: Description): unknown {
    switch (description.kind) {
      case "function":
        return (...args: unknown[]) => callOther({ id: description.id, args: args.map(describe) });
      case "object":
        return Object.freeze(Object.fromEntries(description.members.map(([key, one]) => [key, build(one)])));
      case "value":
        return description.value;
      default:
        return description satisfies never;
    }
  }

  return { describe, build, run: ({ id, args }: Call) => functions.get(id)?.(...args.map(build)) };
}
