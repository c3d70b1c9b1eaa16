/** A row of a thread, as far as its place goes. */
export interface PlacedRow {
  /** Unique in the thread, and the same for as long as the row lives. */
  readonly id: string;
  readonly seq?: bigint | undefined;
  /** Always stands at the end. */
  readonly waits?: boolean;
  /** Belongs right below the row before it, also when that was seen and this one is new. */
  readonly inPlace?: boolean;
}

/** How a thread was last shown. */
export interface RememberedRowOrder {
  readonly ids: readonly string[];
  /** The earliest entry that was shown. */
  readonly floor: bigint | undefined;
}

/** Leaves the rows that the person has seen in the order in which they saw them. */
export function keepRowOrder<Row extends PlacedRow>(
  rows: readonly Row[],
  remembered: RememberedRowOrder | undefined,
): readonly Row[] {
  const places = new Map(remembered?.ids.map((id, place) => [id, place]));
  const floor = remembered?.floor;
  const placeOf = ({ id, seq, waits }: Row): number => {
    if (waits) return places.size + 1;
    const isOlder = floor !== undefined && seq !== undefined && seq < floor;
    return places.get(id) ?? (isOlder ? -1 : places.size);
  };
  let place = 0;
  return rows
    .map((row) => {
      if (!row.inPlace || places.has(row.id)) place = placeOf(row);
      return { row, place };
    })
    .toSorted((one, other) => one.place - other.place)
    .map(({ row }) => row);
}
