/*
 * Checks, with two properties and four combinations, that offers narrow from one property to the
 * next, and that changing an earlier choice replaces a later one only where it must.
 */
import type { CommerceProduct } from '@contract/commerce';
import { offeredValues, withValue } from './variants';

const [size, colour] = [
  { id: 's', name: 'Size', values: [{ name: 'M' }, { name: 'L' }] },
  { id: 'c', name: 'Colour', values: [{ name: 'red' }, { name: 'blue' }, { name: 'green' }] },
];
const skus = ['M red', 'M blue', 'L blue', 'L green'].map((name) => {
  const [ofSize, ofColour] = name.split(' ');
  return { id: name, variant_values: [{ variant: 'Size', value: ofSize }, { variant: 'Colour', value: ofColour }] }; // prettier-ignore
});
const product = { variants: [size, colour], skus } as unknown as CommerceProduct;

it('offers the colours that exist in the size, and brings them back with it', () => {
  const offered = (choice: Record<string, string>) =>
    [size, colour].map((each) => offeredValues(product, choice, each!).join(' '));
  const red = { Size: 'M', Colour: 'red' };
  expect(offered(red)).toEqual(['M L', 'red blue']);
  const large = withValue(product, red, 'Size', 'L');
  // L red does not exist, so the colour is dropped and the first variant in L is taken, which is
  // blue.
  expect([large, ...offered(large)]).toEqual([{ Size: 'L', Colour: 'blue' }, 'M L', 'blue green']);
  // M blue exists, so blue stays and the earlier red does not return.
  expect(withValue(product, large, 'Size', 'M')).toEqual({ Size: 'M', Colour: 'blue' });
});
