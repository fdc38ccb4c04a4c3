/** Writes an answer as the screen shows it, in the reader's language. */
import { type Worded, type Wording, answerText } from '@models/form-definition/answer-text';
import { dayOf, formatDate } from '@helpers/dates';
import { designSystemPipes, formatNumber } from '@helpers/format';
import { translateStoredText } from '@helpers/text';
import { hasText, translateKey } from '@helpers/texts';

const PATTERNS = { day: 'L', time: 'LT', moment: 'L LT' };

const SCREEN: Wording = {
  say: translateStoredText,
  key: (name) => (hasText(name.toUpperCase()) ? translateKey(name.toUpperCase()) : translateStoredText(name)),
  // A moment at midnight is shown without the time.
  date: (value, as) =>
    as === 'day'
      ? formatDate(dayOf(value), PATTERNS.day)
      : formatDate(value, PATTERNS[as === 'moment' && formatDate(value, 'HH:mm') === '00:00' ? 'day' : as]),
  number: (value) => formatNumber(value),
  price: (value) => String(designSystemPipes.currency.transform(value)),
  list: (texts) => texts.join(', '),
  // Lists write thousands of answers: names of records are not fetched for them.
  nameOf: () => undefined,
};

export const answerWords = (field: Worded, value: unknown): string => answerText(field, value, SCREEN);
