/**
 * The code that the backend uses from the client's folders besides the contract: rules that need no browser. Their specs run
 * both for the client and for the backend. To share another helper that needs no browser, add its name here.
 */
const FOLDERS = ['helpers/conditions', 'models/form-definition', 'forms/rules', 'media/vision/analysis'];

const HELPERS = `
  actions app-uses async availability batch-rules date-filters date-patterns dates distance entities escape-markup exif feed-media
  field-types file-types filter-items filter-operators ids incentive-status incentive-types json-markup lessons links locales markdown mix objects own-apps
  participation plain-text read-languages record-states recurrence say-once selection shared-post shared-tables stored-notes subtitles taker text text-languages texts time-zones truncate-html words
`;

exports.SHARED_FOLDERS = FOLDERS.map((folder) => `src/${folder}`);
exports.SHARED_HELPERS = [
  ...HELPERS.trim()
    .split(/\s+/)
    .map((name) => `src/helpers/${name}`),
  'src/design-system/foundation/theme/tokens',
  'src/core/platform/once',
  'src/core/platform/unique-id',
  'src/media/capture/photo-answer',
];
