import { matchOrder } from './best-match';

it('puts names that begin with the text before words in them and what only contains it', () => {
  const like = (text: string) => ({ like: text, options: 'i' });
  const where = { and: [{ or: [{ firstName: like('le') }, { email: like('le') }] }, { active: true }] };
  const people = ['paul@garden.example', 'leo@garden.example', 'Jean Le Gall', 'Léa', 'Lena', 'Colette'].map((name) =>
    name.includes('@') ? { firstName: 'Paul', email: name } : { firstName: name, email: '' },
  );
  const order = matchOrder(where)!;
  const sorted = [...people]
    .sort((a, b) => order(a as never) - order(b as never))
    .map(({ firstName, email }) => email || firstName);
  expect(sorted).toEqual(['Léa', 'Lena', 'leo@garden.example', 'Jean Le Gall', 'Colette', 'paul@garden.example']);
  expect(matchOrder({ active: true })).toBeUndefined();
});
