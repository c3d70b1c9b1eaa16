/** A situation that the app's screens are made for. */
export interface UiState {
  readonly id: string;
  readonly title: string;
  readonly group: string;
  /** The path that shows it; the app's home when there is none. */
  readonly open?: string;
}

interface Catalogue {
  /** The moment that stands for the present in every state. */
  readonly now: string;
  readonly states: readonly UiState[];
}

const [catalogue] = Object.values(
  import.meta.glob<Catalogue>("../../../packages/ui-states/index.json", { eager: true, import: "default" }),
);

export const simulatedNowMs = Date.parse(catalogue?.now ?? "2026-01-01T12:00:00Z");

/** In the order in which they are shown. */
export function listUiStates(): readonly UiState[] {
  return catalogue?.states ?? [];
}
