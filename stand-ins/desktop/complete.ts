/** Names that Node, promises and inspectors look up on any object to learn what it is. */
const lookedUp = new Set([
  "then",
  "toJSON",
  "domain",
  "inspect",
  "nodeType",
  "asymmetricMatch",
  "$$typeof",
  "default",
  "__esModule",
  "constructor",
]);

/** Makes a member that isn't there throw its name: a missing piece is never taken for an absent value. */
export function complete<T extends object>(name: string, target: T): T {
  return new Proxy(target, {
    get(object, key, receiver) {
      if (typeof key === "string" && !(key in object) && !lookedUp.has(key))
        throw new Error(`the stand-in lacks ${name}.${key}`);
      return Reflect.get(object, key, receiver);
    },
  });
}
