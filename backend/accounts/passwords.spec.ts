/*
 * Checks that `isPassword` takes the cost from the stored hash, or the first cost where it has
 * none.
 */
import { hashPassword, isPassword } from './passwords';

it('recognises passwords that were stored at another cost, and those in which none stands', async () => {
  const stored = [
    'scrypt$YSBzYWx0IG9mIHNpeHRlZW4=$xpqxzIpmeYK3IuWLbP3DYieoQMcpW2bCr5+vTAjti80=',
    'scrypt$YSBzYWx0IG9mIHNpeHRlZW4=$VyXdMBkT69qeTnKIsk/gBBci6xQYGnCZVlrUZKHfJt0=$65536',
    await hashPassword('Crème brûlée'),
  ];
  for (const hash of stored) {
    // Accents count: the same letters without them are refused.
    expect(await isPassword('Crème brûlée', hash), hash).toBe(true);
    expect(await isPassword('Creme brulee', hash), hash).toBe(false);
  }
});
