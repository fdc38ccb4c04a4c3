/** The beginning of a text. A usual cut would keep the whole text in memory. */
export const shortText = (text: string, most: number): string =>
  text.length > most ? (JSON.parse(JSON.stringify(text.slice(0, most))) as string) : text;
