/** Breaks off every open call of a service. */
export async function cutStreams(origin: string): Promise<void> {
  await fetch(`${origin}/dev/streams`, { method: "POST", body: JSON.stringify({ cut: "*" }) });
}
