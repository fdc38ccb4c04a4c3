/** Writes a sheet in a thread of its own, so that nobody else waits for it. The rows come in bits, and each is written before the next. */
import { utils } from '@e965/xlsx';
import { strToU8, Zip, ZipDeflate } from 'fflate';
import { parentPort, workerData } from 'node:worker_threads';

/** Programs refuse a book with a longer text in a cell. */
const LONGEST = 32_767;
const TYPES = 'http://schemas.openxmlformats.org';
const HEAD = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n';

// Without this mark at its beginning, programs read letters such as "é" of a plain file wrong.
const plain = () => {
  let before = '\uFEFF';
  return {
    add(rows) {
      const text = before + utils.sheet_to_csv(utils.aoa_to_sheet(rows), { FS: ';' });
      before = '\n';
      return [strToU8(text)];
    },
    end: () => [],
  };
};

const escaped = (text) =>
  text
    .slice(0, LONGEST)
    // eslint-disable-next-line no-control-regex -- These can't stand in a book.
    .replace(/[\0-\x08\x0b\x0c\x0e-\x1f\ufffe\uffff]/g, '')
    .replace(/[&<>\r]/g, (letter) => `&#${letter.charCodeAt(0)};`);

function book({ formats }) {
  let made = [];
  let count = 0;
  const zip = new Zip((error, bytes) => {
    if (error) throw error;
    made.push(bytes);
  });
  const file = (name) => {
    const part = new ZipDeflate(name, { level: 6 });
    zip.add(part);
    return part;
  };
  const taken = () => {
    const bytes = made;
    made = [];
    return bytes;
  };
  const cell = (value, row, column) => {
    if (!value) return '';
    const place = `<c r="${utils.encode_cell({ r: row, c: column })}" s="${formats.indexOf(value.z) + 1}"`;
    if (value.t === 'n') return `${place}><v>${value.v}</v></c>`;
    return `${place} t="inlineStr"><is><t xml:space="preserve">${escaped(value.v)}</t></is></c>`;
  };
  // What tells the kind of the file comes first.
  for (const [name, text] of Object.entries(frame(formats))) file(name).push(strToU8(HEAD + text), true);
  const sheet = file('xl/worksheets/sheet1.xml');
  sheet.push(strToU8(`${HEAD}<worksheet xmlns="${TYPES}/spreadsheetml/2006/main"><sheetData>`));
  return {
    add(rows) {
      const texts = rows.map((row) => {
        const at = count++;
        return `<row r="${at + 1}">${row.map((value, column) => cell(value, at, column)).join('')}</row>`;
      });
      sheet.push(strToU8(texts.join('')));
      return taken();
    },
    end() {
      sheet.push(strToU8('</sheetData></worksheet>'), true);
      zip.end();
      return taken();
    },
  };
}

/** The other files of a book with one sheet. */
function frame(formats) {
  const office = `${TYPES}/officeDocument/2006/relationships`;
  const link = (id, type, target) => `<Relationship Id="${id}" Type="${office}/${type}" Target="${target}"/>`;
  const links = (...all) => `<Relationships xmlns="${TYPES}/package/2006/relationships">${all.join('')}</Relationships>`;
  const type = (part, name) =>
    `<Override PartName="/xl/${part}.xml" ContentType="application/vnd.openxmlformats-officedocument.spreadsheetml.${name}+xml"/>`;
  const list = (name, entries) => `<${name} count="${entries.length}">${entries.join('')}</${name}>`;
  const ids = formats.map((_, at) => 164 + at);
  return {
    '[Content_Types].xml': `<Types xmlns="${TYPES}/package/2006/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Default Extension="xml" ContentType="application/xml"/>${type('workbook', 'sheet.main')}${type('worksheets/sheet1', 'worksheet')}${type('styles', 'styles')}</Types>`,
    '_rels/.rels': links(link('rId1', 'officeDocument', 'xl/workbook.xml')),
    'xl/_rels/workbook.xml.rels': links(link('rId1', 'worksheet', 'worksheets/sheet1.xml'), link('rId2', 'styles', 'styles.xml')),
    'xl/workbook.xml': `<workbook xmlns="${TYPES}/spreadsheetml/2006/main" xmlns:r="${office}"><sheets><sheet name="Data" sheetId="1" r:id="rId1"/></sheets></workbook>`,
    'xl/styles.xml': [
      `<styleSheet xmlns="${TYPES}/spreadsheetml/2006/main">`,
      list('numFmts', formats.map((format, at) => `<numFmt numFmtId="${ids[at]}" formatCode="${format}"/>`)), // prettier-ignore
      list('fonts', ['<font><sz val="11"/><name val="Calibri"/></font>']),
      list('fills', ['<fill><patternFill patternType="none"/></fill>', '<fill><patternFill patternType="gray125"/></fill>']),
      list('borders', ['<border><left/><right/><top/><bottom/><diagonal/></border>']),
      list('cellStyleXfs', ['<xf/>']),
      list(
        'cellXfs',
        [0, ...ids].map((id) => `<xf numFmtId="${id}" xfId="0" applyNumberFormat="1"/>`),
      ),
      list('cellStyles', ['<cellStyle name="Normal" xfId="0" builtinId="0"/>']),
      '</styleSheet>',
    ].join(''),
  };
}

const writer = workerData.type === 'csv' ? plain() : book(workerData);
parentPort.on('message', (rows) => parentPort.postMessage(rows ? writer.add(rows) : writer.end()));
