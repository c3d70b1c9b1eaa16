/** A PDF with a line of text on each page, and an outline that names each page by its text. */
export function makePdf(pages: readonly string[], { outline = true } = {}): Uint8Array<ArrayBuffer> {
  const reference = (number: number) => `${number} 0 R`;
  const pageNumber = (index: number) => 5 + index * 3;
  const objects = [
    `<< /Type /Catalog /Pages 2 0 R ${outline ? "/Outlines 4 0 R" : ""} >>`,
    `<< /Type /Pages /Count ${pages.length} /Kids [${pages.map((_, index) => reference(pageNumber(index))).join(" ")}] >>`,
    "<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>",
    `<< /First ${reference(7)} /Last ${reference(pageNumber(pages.length - 1) + 2)} /Count ${pages.length} >>`,
    ...pages.flatMap((text, index) => {
      const page = pageNumber(index);
      const drawing = `BT /F1 24 Tf 60 700 Td (${text}) Tj ET`;
      const next = index + 1 < pages.length ? `/Next ${reference(page + 5)}` : "";
      return [
        `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 600 800] /Contents ${reference(page + 1)} /Resources << /Font << /F1 3 0 R >> >> >>`,
        `<< /Length ${drawing.length} >> stream\n${drawing}\nendstream`,
        `<< /Title (${text}) /Parent 4 0 R ${next} /Dest [${reference(page)} /XYZ 0 400 0] >>`,
      ];
    }),
  ];
  let file = "%PDF-1.7\n";
  const places = objects.map((object, index) => {
    const place = file.length;
    file += `${index + 1} 0 obj ${object} endobj\n`;
    return `${String(place).padStart(10, "0")} 00000 n \n`;
  });
  const table = `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${places.join("")}`;
  const end = `trailer << /Size ${objects.length + 1} /Root 1 0 R >>\nstartxref\n${file.length}\n%%EOF`;
  return new TextEncoder().encode(file + table + end);
}
