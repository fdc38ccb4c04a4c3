/** A document with a QR code on each page, to print and hang up. */
import { saveBlob } from '@helpers/files';
import { Document, ExternalHyperlink, HeadingLevel, ImageRun, Packer, Paragraph, TextRun } from 'docx';

export interface CodeEntry {
  title: string;
  url: string;
  /** The markup that shows the address within another page. */
  iframe: string;
  /** A data address. */
  image: string;
}

/**
 * Used for width and height alike, so each code is drawn as a square.
 */
const SIDE = 320;

/**
 * Loads all images at the same time, yet the pages keep the order of the entries, as `Promise.all`
 * answers in the order of its input. One image that cannot be fetched rejects the whole call
 * before anything is saved.
 */
export async function saveCodeDocument(entries: readonly CodeEntry[], name: string, missing?: string): Promise<void> {
  const pages = await Promise.all(
    entries.map(async ({ title, url, iframe, image }, index) => [
      new Paragraph({ text: title, heading: HeadingLevel.HEADING_1, pageBreakBefore: index > 0 }),
      new Paragraph({
        spacing: { before: 300, after: 300 },
        children: [
          new ImageRun({
            type: 'png',
            data: await (await fetch(image)).arrayBuffer(),
            transformation: { width: SIDE, height: SIDE },
            altText: { title, description: url, name: title },
          }),
        ],
      }),
      new Paragraph({
        children: [new ExternalHyperlink({ link: url, children: [new TextRun({ text: url, style: 'Hyperlink' })] })],
      }),
      new Paragraph({ spacing: { before: 300 }, children: [new TextRun({ text: iframe, font: 'Courier New', size: 16 })] }),
    ]),
  );
  // The closing text gets a page of its own. Without entries it is the first paragraph, and a
  // break before it would leave an empty page in front.
  const end = missing ? [new Paragraph({ text: missing, pageBreakBefore: entries.length > 0 })] : [];
  const document = new Document({ title: name, sections: [{ children: [...pages.flat(), ...end] }] });
  await saveBlob(await Packer.toBlob(document), `${name}.docx`);
}
