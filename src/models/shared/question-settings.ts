/**
 * The settings of a question that stand in closed groups. Each has the types of questions and of forms for which it
 * exists. A new setting for questions needs a row here.
 */
import { FormFieldType } from '@helpers/field-types';
import type { FormField } from '../form-field';
import { whenType } from './field-form';

const T = FormFieldType;
const { toggle, number, text, autocomplete } = T;
type More = Partial<FormField> & { forms?: readonly string[] };
type Setting = More & { name: keyof FormField };
type Row = [name: keyof FormField, title: string, ...more: More[]];

const PHOTOS = [T.photo, T.multiphotos];
const ofPhotos = whenType(...PHOTOS);
/** Types of fields that are only read or looked at. */
const READ = [T.information, T.image, T.videoplayer, T.link, T.wiki, T.document, T.formula, T.imagecollection, T.textsequence];
const answered: Partial<FormField> = {
  condition: `not (${READ.map((type) => `type == "${type}"`).join(' or ')})`,
  deleteOnHidden: false,
};
/** Only missions come to the same stores again. */
const ofMissions = { forms: ['mission'] };
const withResults = { forms: ['mission', 'poll', 'service', 'process'] };
/** Records have no place for them beside their values. */
const withRemarks = { forms: [...withResults.forms, 'lesson'] };
/** A sentence below the setting. */
const tells = (helpBeneath: string): Partial<FormField> => ({ helpBeneath });

/** When photos must be taken with the camera, GIFs and stock pictures are not allowed, either. */
const alsoOthers = (isAllowed: unknown, data: object): void =>
  void Object.assign(data, { allowGif: Boolean(isAllowed), allowUnsplash: Boolean(isAllowed) });

const GROUPS = {
  WHATMAYBETAKEN: [
    [
      'minPhotos',
      'MINPHOTOS',
      { type: number, min: 0, externalValidators: [{ externalFieldName: 'maxPhotos', rule: 'lower' }] },
      { invalidMessage: 'MINPHOTOSWRONG', ...whenType(T.multiphotos) },
    ],
    [
      'maxPhotos',
      'MAXPHOTOS',
      { type: number, min: 1, externalValidators: [{ externalFieldName: 'minPhotos', rule: 'higher' }] },
      { invalidMessage: 'MAXPHOTOSWRONG', ...whenType(T.multiphotos) },
    ],
    ['allowLibrary', 'ALLOWLIBRARY', { type: toggle, onChange: alsoOthers }, tells('ALLOWLIBRARYTELLS'), ofPhotos],
    ['allowAnnotate', 'CANDRAWONTHEM', { type: toggle }, ofPhotos],
    ['saveGeoloc', 'KEEPTHEPLACE', { type: toggle }, tells('KEEPTHEPLACETELLS'), ofPhotos],
    [
      'tags',
      'TAGSTOCHOOSEFROM',
      { type: T.multiinput, isSimpleArray: true, columns: [{ label: 'ONETAG', required: true }], allowDragAndDrop: true },
      ofPhotos,
    ],
  ],
  WHATCANBEANSWERED: [
    ['allowOther', 'OTHERWITHTEXT', { type: toggle }, whenType(T.select, T.selectmulti, T.selectbuttons, T.selectbuttonsmulti)],
    ['repeatable', 'REPEATABLE', { type: toggle }, whenType(T.text, T.number, T.email, T.date)],
    ['allPhotosRequired', 'PHOTOFOREACHTASK', { type: toggle }, whenType(T.todo)],
    ['allowOcr', 'READWITHCAMERA', { type: toggle }, whenType(T.date)],
    ['allowMention', 'COLLEAGUESCANBENAMED', { type: toggle }, whenType(T.textarea)],
    ['allowLinkPreview', 'LINKSSHOWTHEIRPAGE', { type: toggle }, whenType(T.textarea)],
    ['unit', 'UNIT', { type: text }, whenType(T.productssales)],
    ['isUnitCurrency', 'UNITISCURRENCY', { type: toggle }, whenType(T.productssales)],
    // The figures are set by the page that opens the form.
    [
      'recognisedFigure',
      'FILLEDFROMPHOTOS',
      { type: autocomplete, values: [], isLocal: true, translate: true, idOnly: true, clearable: true, ...withResults },
      tells('FILLEDFROMPHOTOSTELLS'),
      whenType(T.number),
    ],
  ],
  WHATSTORESEES: [
    ['allowHistory', 'LASTFIVEANSWERS', { type: toggle, ...ofMissions }, tells('LASTFIVEANSWERSTELLS'), answered],
    ['autoreload', 'BEGINWITHLASTANSWER', { type: toggle, ...ofMissions }, tells('BEGINWITHLASTANSWERTELLS'), answered],
    ['allowComments', 'ALLOWFIELDCOMMENTS', { type: toggle, ...withRemarks }],
    ['allowTask', 'ALLOWFIELDTASKS', { type: toggle, ...withRemarks }],
    ['hideMobile', 'HIDDEN', { type: toggle }],
    ['showInCard', 'ONITSCARDS', { type: toggle, forms: ['kanban'] }, answered],
  ],
  WHATREPORTSHOWS: [
    ['showInReport', 'SHOWTEXTINREPORT', { type: toggle, ...withResults }, whenType(T.information)],
    ['hideFromPdfReport', 'LEAVEOUTOFREPORT', { type: toggle, ...withResults }],
    ['reportOrder', 'PLACEINRESULTS', { type: number, min: 1, ...withResults }, tells('PLACEINRESULTSTELLS'), answered],
  ],
  RECOGNISETHESHELF: [
    // What can be recognised is set by the page that opens the form.
    [
      'imageRecognitionAlgorithm',
      'WHATISRECOGNISED',
      { type: autocomplete, values: [], isLocal: true, clearable: true, ...withResults },
      ofPhotos,
    ],
    [
      'imageRecognitionKpiKeys',
      'FIGURESTOSHOW',
      { type: autocomplete, values: [], isLocal: true, translate: true, multiple: true, clearable: true, ...withResults },
      {
        condition: `(${ofPhotos.condition as string}) and length("imageRecognitionAlgorithm")>0`,
        deleteOnHidden: false,
      },
    ],
  ],
} satisfies Record<string, Row[]>;

export type QuestionSetting = (typeof GROUPS)[keyof typeof GROUPS][number][0];

export const QUESTION_SETTINGS: Setting[] = Object.entries<Row[]>(GROUPS).flatMap(([fold, rows]) =>
  rows.map(([name, title, ...more]) => Object.assign({ name, title, fold }, ...more) as Setting),
);

/** Removes settings that have no effect in this type of form. */
export function settingsInForm<Page extends { items: FormField[] }>(pages: readonly Page[], formType = 'mission'): Page[] {
  const others = new Set<string>(
    QUESTION_SETTINGS.flatMap(({ name, forms }) => (forms && !forms.includes(formType) ? name : [])),
  );
  return pages.map((page) => ({ ...page, items: page.items.filter(({ name }) => !others.has(name)) }));
}
