export interface MeshoptJob {
  readonly id: number;
  readonly count: number;
  readonly size: number;
  readonly source: Uint8Array<ArrayBuffer>;
  readonly mode: string;
  readonly filter: string;
}

export type MeshoptAnswer =
  | { readonly ready: true }
  | { readonly id: number; readonly target: Uint8Array }
  | { readonly id: number; readonly error: string };
