/*
 * Checks that a form survives the way through a workbook: it is converted to sheets, written into
 * a file, read back as rows and turned into slides again. Several tests then merge the result with
 * the form from before, which has to bring back what cells cannot hold and still let edited cells
 * win. Others alter the rows or make them by hand, to test copied questions, the matching of pages
 * and the reading of conditions.
 */
import { readSheetRows } from '@contract/sheet-rows';
import { writeSheets } from '@core/services/spreadsheets';
import type { FormSlide } from '@models/form-definition/definition';
import { optionsOf } from '@models/form-definition/options';
import { convertFormAndConditions, convertMissionForExcelExport, keepWhatSheetsLack } from './form-workbook';

/**
 * The comma inside the first choice shows whether a list cell keeps 'Late, again' as one entry
 * instead of splitting it.
 */
const reason = { name: 'reason', title: 'Reason', type: 'select', values: ['Late, again', 'Broken'] };
const condition = { type: 'field', operator: 'in', field: reason, values: ['Broken'], title: 'Is broken', _id: 'c1' };
const slides = [
  {
    title: 'Delivery',
    description: 'What came',
    items: [
      { ...reason, required: true, columnDefinition: { width: 200 } },
      { name: 'count', title: 'Count', type: 'number', min: 1, max: 9, condition: [condition] },
      { name: 'hint', title: 'Hint', type: 'information', value: 'Look twice', condition: 'count > 3' },
    ],
  },
  { title: 'Photos', items: [{ name: 'photo', title: 'Photo', type: 'photo', saveGeoloc: true, tags: ['Door', 'Till'] }] },
] as unknown as FormSlide[];

/** Writes a form into a file and reads it again, as after editing it in a spreadsheet program. */
async function throughFile(form: FormSlide[]) {
  // The spy has to be in place before `writeSheets` runs, because the finished file is picked up
  // from the argument of this call.
  const saved = vi.spyOn(URL, 'createObjectURL');
  await writeSheets(convertMissionForExcelExport(form), 'form');
  const file = saved.mock.calls[0][0] as Blob;
  // Without this, a later call would find the same spy with its old calls, and `calls[0]` would be
  // the file of an earlier form.
  saved.mockRestore();
  return readSheetRows(new Uint8Array(await file.arrayBuffer()));
}

describe('A form as a workbook', () => {
  it('comes back whole, with what its sheets have no column for', async () => {
    const { slides: read, errors } = convertFormAndConditions(await throughFile(slides));
    expect(errors).toEqual([]);
    // The written condition 'count > 3' is no record, so the sheets leave it out and the merge
    // takes it from the original, now inside a list. `columnDefinition` has no column and comes
    // back the same way.
    expect(keepWhatSheetsLack(read, slides)).toEqual([
      {
        ...slides[0],
        items: [slides[0].items[0], slides[0].items[1], { ...slides[0].items[2], condition: ['count > 3'] }],
      },
      slides[1],
    ]);
    // Even without the original form, everything that the sheets contain is read.
    expect(read[1].items[0]).toMatchObject({ saveGeoloc: true, tags: ['Door', 'Till'] });
  });

  it('keeps what a cell cannot say as long as nobody changes it', async () => {
    const pictures = [{ _downloadURL: 'a.jpg' }, { _downloadURL: 'b.jpg' }];
    // Each of these fields has a member that a cell reduces to text: pictures as choices, a quote
    // and a comma in one choice, pairs, and an image stored as an object.
    const items = [
      { name: 'gallery', title: 'Gallery', type: 'imagecollection', values: pictures },
      { name: 'labels', title: 'Label it', type: 'imagetagging', image: 'shelf.jpg', values: ['12" pizza, big', 'Tea'] },
      { name: 'pairs', title: 'Pairs', type: 'connect', values: [['Tea', 'Pot'], ['Bread', 'Butter']], answer: [['Tea', 'Pot']] }, // prettier-ignore
      { name: 'walls', title: 'Walls', type: 'image', image: pictures[0], imagesCarousel: ['a.jpg', 'b.jpg'] },
    ];
    const before = [{ title: 'Quiz', items }] as unknown as FormSlide[];
    const sheets = await throughFile(before);
    // Unchanged cells read the same as those of the former field would, so the original members
    // are kept instead of the flattened ones.
    expect(keepWhatSheetsLack(convertFormAndConditions(sheets).slides, before)).toEqual(before);
    // Row 0 has the column names, so row 1 is the gallery, and column 3 is its title.
    sheets[0][1][3] = 'Pictures';
    expect(keepWhatSheetsLack(convertFormAndConditions(sheets).slides, before)[0].items[0]).toEqual({ ...items[0], title: 'Pictures' }); // prettier-ignore
    const image = sheets[0][0].indexOf('image');
    sheets[0][4][image] = 'new.jpg';
    // The image cell stands for the first picture of the carousel too, so that one changes along
    // with it while 'b.jpg' stays.
    expect(keepWhatSheetsLack(convertFormAndConditions(sheets).slides, before)[0].items[3]).toEqual({
      ...items[3],
      image: { _downloadURL: 'new.jpg' },
      imagesCarousel: ['new.jpg', 'b.jpg'],
    });
  });

  it('changes the choices of questions that the form creator has saved', async () => {
    const values = ['Late', 'Broken'];
    // The choices are stored twice here, in `values` and as the first entry of `opValues`. An edit
    // has to reach both, and the entries after the first must stay.
    const before = [{ title: 'Page', items: [{ ...reason, values, opValues: [values, ['kept']] }] }] as unknown as FormSlide[];
    const sheets = await throughFile(before);
    sheets[0][1][sheets[0][0].indexOf('values')] = '[Late, Lost]';
    const [field] = keepWhatSheetsLack(convertFormAndConditions(sheets).slides, before)[0].items;
    expect([optionsOf(field), field.opValues]).toEqual([
      ['Late', 'Lost'],
      [['Late', 'Lost'], ['kept']],
    ]);
  });

  it('gives a copied row an answer of its own, and conditions go on meaning the first', async () => {
    const sheets = await throughFile(slides);
    const [head, first, ...rest] = sheets[0];
    // Only the title differs. The id cell still says 'reason', which is what marks the row as a
    // copy.
    const copy = first.with(head.indexOf('title'), 'Second reason');
    const { slides: read } = convertFormAndConditions([[head, first, copy, ...rest], sheets[1]], () => 'new');
    expect(read[0].items.map(({ name }) => name)).toEqual(['reason', 'new', 'count', 'hint']);
    // The copy is not registered under the id, so the condition still finds the first question.
    expect(read[0].items[2].condition).toMatchObject([{ field: { name: 'reason', title: 'Reason' } }]);
  });

  it('has a new page in front of others without taking what belongs to those', () => {
    const page = (title: string, more = {}) => ({ title, items: [], ...more }) as unknown as FormSlide;
    const before = [page('Photos', { _id: 'p' })];
    // 'New' stands where 'Photos' was, but 'Photos' is still among the slides, so its `_id` goes
    // by title and not by position.
    expect(keepWhatSheetsLack([page('New'), page('Photos')], before)).toEqual([page('New'), page('Photos', { _id: 'p' })]);
    // Here no slide is called 'Photos' any more, so the page at the same position counts as
    // renamed and keeps its `_id`.
    expect(keepWhatSheetsLack([page('Renamed')], before)).toEqual([page('Renamed', { _id: 'p' })]);
  });

  // The second field has no page title and therefore stays on 'Page'. The type 'TEXT' is read in
  // lower case.
  const fields = [
    ['id', 'pageTitle'],
    ['a', 'Page', undefined, 'Title', undefined, 'TEXT'],
    ['b', undefined, undefined, 'Next', undefined, 'number'],
  ] as string[][];

  // prettier-ignore
  it.each([
    [['Différent', 'Champ', 'a', 'Différent de', 'A'], { type: 'field', operator: 'notequals', value: 'A' }],
    [['Sites', 'tags', undefined, 'NE CONTIENT PAS', '[x, "y, z"]'], { type: 'tags', operator: 'notin', tags: ['x', 'y, z'] }],
    [['Nowhere', 'field', 'c', 'equals', 'A'], undefined],
    [['Zero', 'field', 'b', 'equals', '0'], undefined],
  ] as [string[], object | undefined][])('reads the condition %j', (row, expected) => {
    const { conditions, errors } = convertFormAndConditions([fields, [['title'], row]]);
    // A refused row leaves no condition behind, only one error that ends with the title from its
    // first cell. 'Nowhere', for example, names a field 'c' that the sheet does not have.
    if (expected) expect(conditions).toMatchObject([expected]);
    else expect([conditions, errors]).toEqual([[], [`CONVERTCONDITIONERROR : ${row[0]}`]]);
  });
});
