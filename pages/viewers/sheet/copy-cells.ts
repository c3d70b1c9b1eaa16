type Rows = readonly (readonly string[])[];

/** Larger tables stall the programs they are pasted into. */
const tableLimit = 50_000;

/** Puts cells on the clipboard, for text fields and for other spreadsheets. */
export function copyCells(clipboard: DataTransfer, rows: Rows): void {
  clipboard.setData("text/plain", cellsAsTsv(rows));
  if (rows.length * (rows[0]?.length ?? 0) <= tableLimit) clipboard.setData("text/html", cellsAsHtml(rows));
}

function cellsAsTsv(rows: Rows): string {
  return rows
    .map((row) =>
      row.map((text) => (/["\t\n\r]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text)).join("\t"),
    )
    .join("\n");
}

function cellsAsHtml(rows: Rows): string {
  const lines = rows.map((row) => `<tr>${row.map((text) => `<td>${escaped(text)}</td>`).join("")}</tr>`);
  return `<table>${lines.join("")}</table>`;
}

function escaped(text: string): string {
  return text
    .replaceAll("&", "&amp;")
    .replaceAll("<", "&lt;")
    .replaceAll(">", "&gt;")
    .replaceAll('"', "&quot;");
}
