/** A row of a thread, as far as its place goes. */
export interface PlacedRow {
  /** Unique in the thread, and the same for as long as the row lives. */
  readonly id: string;
  readonly seq?: bigint | undefined;
  /** Always stands at the end. */
  readonly waits?: boolean;
  /** Belongs among the rows that are there, even when it is new. */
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
  const older: Row[] = [];
  const known: Row[] = [];
  const added: Row[] = [];
  const tail: Row[] = [];
  for (const row of rows) {
    if (row.waits) tail.push(row);
    else if (places.has(row.id)) known.push(row);
    else if (floor !== undefined && row.seq !== undefined && row.seq < floor) older.push(row);
    else added.push(row);
  }
  known.sort((one, other) => places.get(one.id)! - places.get(other.id)!);
  if (!known.length) return [...older, ...added, ...tail];
  return [
    ...older,
    ...withInPlace(
      known,
      added.filter(({ inPlace }) => inPlace),
      rows,
    ),
    ...added.filter(({ inPlace }) => !inPlace),
    ...tail,
  ];
}

/** Puts each new row after the last known one that stands before it in the input. */
function withInPlace<Row extends PlacedRow>(
  known: readonly Row[],
  added: readonly Row[],
  rows: readonly Row[],
): readonly Row[] {
  if (!added.length) return known;
  const positions = new Map(rows.map((row, position) => [row, position]));
  const placed = [...known];
  for (const row of added) {
    const position = positions.get(row)!;
    const before = placed.findLastIndex((other) => positions.get(other)! < position);
    placed.splice(before + 1, 0, row);
  }
  return placed;
}
