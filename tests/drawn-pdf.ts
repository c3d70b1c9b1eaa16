/** A PDF of one page, 600 by 800 points, with what is drawn on it. More objects begin with number 5. */
export function drawnPdf(content: string, resources = "", ...more: readonly string[]): string {
  const objects = [
    "<< /Type /Catalog /Pages 2 0 R >>",
    "<< /Type /Pages /Count 1 /Kids [3 0 R] >>",
    `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 600 800] /Contents 4 0 R /Resources << ${resources} >> >>`,
    `<< /Length ${content.length} >> stream\n${content}\nendstream`,
    ...more,
  ];
  const body = objects.map((object, index) => `${index + 1} 0 obj ${object} endobj\n`).join("");
  return `%PDF-1.7\n${body}trailer << /Root 1 0 R >>`;
}

/** Its dashes take a browser minutes. */
export const endlessPdf = drawnPdf(`[.01] 0 d ${"0 0 m 600 800 l S ".repeat(100_000)}`);
