// Changed copies of small maps and sets; one that would not change is given back as it is.

export function withEntry<Key, Value>(
  map: ReadonlyMap<Key, Value>,
  key: Key,
  value: Value,
): ReadonlyMap<Key, Value> {
  return map.get(key) === value && map.has(key) ? map : new Map(map).set(key, value);
}

export function withoutEntries<Key, Value>(
  map: ReadonlyMap<Key, Value>,
  leaves: (value: Value, key: Key) => boolean,
): ReadonlyMap<Key, Value> {
  const left = [...map].filter(([key, value]) => !leaves(value, key));
  return left.length === map.size ? map : new Map(left);
}

export function withItem<Item>(set: ReadonlySet<Item>, item: Item): ReadonlySet<Item> {
  return set.has(item) ? set : new Set(set).add(item);
}

export function withoutItem<Item>(set: ReadonlySet<Item>, item: Item): ReadonlySet<Item> {
  return set.has(item) ? new Set([...set].filter((one) => one !== item)) : set;
}
