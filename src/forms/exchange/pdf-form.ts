/**
 * Makes a form from a PDF: its texts become texts to read, and its form fields become questions. The PDF library only loads
 * when it is needed.
 */
import { generateUniqueId } from '@helpers/ids';
import { translateKey } from '@helpers/texts';
import type { FormSlide } from '@models/form-definition/definition';
import type { FormField } from '@models/form-field';
import type { PDFPageProxy } from 'pdfjs-dist/legacy/build/pdf.mjs';

type TextContent = Awaited<ReturnType<PDFPageProxy['getTextContent']>>;

interface Blank {
  rect: number[];
  fieldName?: string;
  fieldType?: string;
  checkBox?: boolean;
  options?: { displayValue?: string }[];
  readOnly?: boolean;
  multiSelect?: boolean;
  subtype?: string;
}

/** The height is counted from the bottom of the page. */
type Placed = [height: number, field: FormField];

export async function convertPDFToFormFields(file: Blob): Promise<FormSlide[]> {
  const [{ getDocument }] = await Promise.all([
    import('pdfjs-dist/legacy/build/pdf.mjs'),
    // The library finds its worker in the page once this has loaded, and so needs no file for it.
    import('pdfjs-dist/legacy/build/pdf.worker.min.mjs'),
  ]);
  const reading = getDocument({ data: await readPDFFile(file) });
  try {
    const document = await reading.promise;
    const pages: FormSlide[] = [];
    for (let number = 1; number <= document.numPages; number++) {
      const page = await document.getPage(number);
      const [items, annotations] = await Promise.all([readTexts(page), page.getAnnotations()]);
      const texts = items.flatMap((item): Placed[] =>
        'str' in item && item.str.trim() ? [[Number(item.transform.at(-1)), noteOf(item.str)]] : [],
      );
      const blanks = (annotations as Blank[])
        .filter(({ subtype }) => subtype === 'Widget')
        .map((blank): Placed => [Math.max(blank.rect[1], blank.rect[3]), fieldOf(blank)]);
      const fields = [...texts, ...blanks].sort(([a], [b]) => b - a).map(([, field]) => field);
      pages.push({ title: `${translateKey('PAGE')} ${number}`, items: fields });
    }
    return pages;
  } finally {
    await reading.destroy();
  }
}

/** The library's own `getTextContent` goes through the stream with `for await`, which Safari can't. */
async function readTexts(page: PDFPageProxy): Promise<TextContent['items']> {
  const reader = (page.streamTextContent() as ReadableStream<TextContent>).getReader();
  const items: TextContent['items'] = [];
  for (let part = await reader.read(); !part.done; part = await reader.read()) items.push(...part.value.items);
  return items;
}

export const readPDFFile = async (file: Blob): Promise<Uint8Array> => new Uint8Array(await file.arrayBuffer());

const noteOf = (text: string) => ({ name: generateUniqueId(), type: 'information', title: text, value: text }) as FormField;

function fieldOf({ fieldName, fieldType, checkBox, options, readOnly, multiSelect }: Blank): FormField {
  return {
    name: generateUniqueId(),
    title: fieldName,
    readonly: !!readOnly,
    multiple: !!multiSelect,
    type: fieldType === 'Ch' ? 'autocomplete' : checkBox ? 'checkbox' : 'text',
    ...(options?.length && { values: options.map(({ displayValue }) => displayValue) }),
  } as FormField;
}
