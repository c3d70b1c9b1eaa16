import { isRecord } from "./records.ts";

/** Takes whatever an address held and gives the value, or nothing when it is not one. */
type Validator<Value> = (value: unknown) => Value | undefined;

type Fields = Readonly<Record<string, Validator<unknown>>>;

/** A clean search: a key that was there with a bad value stays, without a value. */
export type SearchOf<Schema extends Fields> = {
  -readonly [Key in keyof Schema]?: ReturnType<Schema[Key]>;
};

/** The small parts that the search of every route is checked with. */
export const searchValidators = {
  object:
    <Schema extends Fields>(schema: Schema) =>
    (value: unknown): SearchOf<Schema> => {
      const input = isRecord(value) ? value : {};
      return Object.fromEntries(
        Object.entries(schema)
          .map(([key, validate]) => [key, validate(input[key])] as const)
          .filter(([key, result]) => result !== undefined || key in input),
      ) as SearchOf<Schema>;
    },

  string: (value: unknown): string | undefined => (typeof value === "string" ? value : undefined),

  boolean: (value: unknown): boolean | undefined => (typeof value === "boolean" ? value : undefined),

  oneOf:
    <const Values extends readonly string[]>(...values: Values): Validator<Values[number]> =>
    (value) =>
      values.find((candidate) => candidate === value),

  pattern:
    (expression: RegExp): Validator<string> =>
    (value) =>
      typeof value === "string" && expression.test(value) ? value : undefined,

  /** The texts of a list without repeats, of which the last `count` stay. */
  recent:
    (count: number): Validator<readonly string[]> =>
    (value) => {
      if (!Array.isArray(value)) return undefined;
      const texts = value.filter((item): item is string => typeof item === "string");
      const kept = [...new Set(texts)].slice(-count);
      return kept.length ? kept : undefined;
    },

  withDefault:
    <Value>(validate: Validator<Value>, fallback: Value) =>
    (value: unknown): Value =>
      validate(value) ?? fallback,
};
