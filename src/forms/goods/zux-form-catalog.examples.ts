/*
 * Shows the catalogue field with a basket to edit, with the same basket to read, and as a question
 * of mere presence. All of them use the same products, and each stands beside a modal controller
 * for the dialogs it opens.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import type { Product } from './basket';
import './zux-form-catalog';

/**
 * Between them they have a formatted description, a step of 6 and a product that is out of stock.
 */
const products: Product[] = [
  {
    _id: 'blend',
    title: 'House blend',
    reference: '3760123000007',
    price: 9.9,
    tags: ['Coffee'],
    description: 'Round and <b>mild</b>.',
  },
  { _id: 'mug', title: 'Mug', reference: '3760123000014', color: 'Blue', price: 12, step: 6 },
  { _id: 'tin', title: 'Tin of tea', reference: '3760123000021', price: 7.5, outofstock: true },
];
/**
 * The sums have to fit the quantities: 3 + 6 = 9 units, and 3 * 9.9 + 6 * 12 = 101.7.
 */
const basket = { blend: 3, mug: 6, total: 9, price: 101.7 };
const inColumn = (content: unknown) => html`
  <zux-ion-modal-controller></zux-ion-modal-controller>
  <div style="max-width:480px">${content}</div>
`;

export default examples('zux-form-catalog', {
  'A basket': () =>
    inColumn(html`
      <zux-form-catalog .products=${products} .value=${basket}></zux-form-catalog>
    `),
  'To read': () =>
    inColumn(html`
      <zux-form-catalog readonly .products=${products} .value=${basket}></zux-form-catalog>
    `),
  'What is there, without numbers': () =>
    inColumn(html`
      <zux-form-catalog isPresence disableScanner .products=${products} .value=${{ blend: 1 }}></zux-form-catalog>
    `),
});
