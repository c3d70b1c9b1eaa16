// The platform's own functions, taken before anything of a page runs. Whatever the page replaces later, code that
// calls them this way meets the originals. It also keeps away from loops over iterators, which a page can change.

const { apply } = Reflect;

type Call = (target: unknown, ...args: unknown[]) => unknown;

/** A method that is called with its target in front. */
export function methodOf(holder: object, name: string): Call {
  const native = (holder as Readonly<Record<string, unknown>>)[name] as () => unknown;
  return (target, ...args) => apply(native, target, args);
}

/** Reads a property the way its interface defines it, whatever stands in its place on the object. */
export function getterOf<Holder extends object, Name extends keyof Holder & string>(
  holder: Holder,
  name: Name,
): (target: unknown) => Holder[Name] {
  const native = accessor(holder, name, "get");
  return (target) => apply(native, target, []) as Holder[Name];
}

export function setterOf(holder: object, name: string): Call {
  const native = accessor(holder, name, "set");
  return (target, value) => apply(native, target, [value]);
}

function accessor(holder: object, name: string, kind: "get" | "set"): () => unknown {
  return Reflect.get(Object.getOwnPropertyDescriptor(holder, name)!, kind) as () => unknown;
}

type Native = (target: unknown, args: unknown[]) => unknown;

/** Puts a function for good in the place of a method or a setter; does nothing where the platform has none. */
export function replaceNative(
  holder: object | undefined,
  name: string,
  replacement: (target: unknown, args: unknown[], native: Native) => unknown,
): void {
  const own = holder && Object.getOwnPropertyDescriptor(holder, name);
  if (!own) return;
  const platform = own.set ? accessor(holder, name, "set") : (own.value as () => unknown);
  const native: Native = (target, args) => apply(platform, target, args);
  const replaced = function (this: unknown, ...args: unknown[]) {
    return replacement(this, args, native);
  };
  Object.defineProperty(
    holder,
    name,
    own.set
      ? { ...own, set: replaced, configurable: false }
      : { ...own, value: replaced, writable: false, configurable: false },
  );
}
