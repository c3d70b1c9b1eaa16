/** Leads from the text of a rendered page to the nodes that show it, and back. */
export interface TextMap {
  readonly text: string;
  /** In the order of the page. */
  readonly nodes: readonly Text[];
  /** Where in `text` each node begins. */
  readonly starts: readonly number[];
}
