/*
 * Shows the picker in three groups of examples: choosing from a given list, loading page by page,
 * and readonly. Pickers with a given list get their options through `values`. The paged one emits
 * `fetchData`, and `answer` replies through `updateValues` on the element that asked.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import './zux-form-autocomplete';
import type { ZuxFormAutocomplete } from './zux-form-autocomplete';

const MAKERS = ['Honey', 'Candles', 'Cheese', 'Baskets', 'Soap', 'Wine', 'Plants', 'Bread', 'Jam', 'Tea'];
/**
 * Ids count from 0 and titles from 1, so the chosen id `s499` is shown as "Store 500".
 */
const STORES = Array.from({ length: 1000 }, (_, index) => ({ _id: `s${index}`, title: `Store ${index + 1}` }));
const form = (content: unknown) => html`
  <zux-ion-modal-controller></zux-ion-modal-controller>
  <div style="display:grid;gap:16px;max-width:400px">${content}</div>
`;

/** Answers `fetchData` as the owner of a picker would. */
const answer = ({ target, detail }: CustomEvent<{ search: string | null; currentPage: number; pageSize: number }>): void => {
  // A null search matches every store.
  const found = STORES.filter(({ title }) => title.toLowerCase().includes((detail.search ?? '').toLowerCase()));
  // `updateValues` replaces the options, so the answer repeats the earlier pages: page 1 at size
  // 20 gives the first 40 stores, not 21 to 40.
  const shown = found.slice(0, (detail.currentPage + 1) * detail.pageSize);
  // `false` keeps a closed list closed. The total counts all matches, not just those sent.
  setTimeout(() => void (target as ZuxFormAutocomplete).updateValues(shown, false, found.length), 300);
};

export default examples('zux-form-autocomplete', {
  'Of a given list': () =>
    form(html`
      <zux-form-autocomplete
        aria-label="Day"
        .values=${['Monday', 'Tuesday', 'Wednesday']}
        .value=${'Tuesday'}
      ></zux-form-autocomplete>
      <zux-form-autocomplete multiple .values=${MAKERS} .value=${['Honey', 'Candles']}></zux-form-autocomplete>
      <zux-form-autocomplete multiple tag placeholder="What they make" .values=${MAKERS}></zux-form-autocomplete>
      <zux-form-autocomplete idOnly entityType="locations" .values=${STORES} .value=${'s499'}></zux-form-autocomplete>
      <zux-form-autocomplete required invalid .values=${MAKERS}></zux-form-autocomplete>
      <zux-form-autocomplete disabled .values=${MAKERS} .value=${'Honey'}></zux-form-autocomplete>
    `),
  'Fetched page by page': () =>
    form(html`
      <zux-form-autocomplete
        idOnly
        multiple
        entityType="locations"
        .isLocal=${false}
        @fetchData=${answer}
      ></zux-form-autocomplete>
    `),
  Readonly: () =>
    form(html`
      <zux-form-autocomplete readonly .values=${MAKERS} .value=${'Honey'}></zux-form-autocomplete>
      <zux-form-autocomplete readonly multiple .values=${MAKERS} .value=${['Honey', 'Candles']}></zux-form-autocomplete>
    `),
});
