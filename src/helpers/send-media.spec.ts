/*
 * Covers uploads that fail halfway and records that change while an upload is running. The sender
 * is a stub that makes an address from the file's name, and the results are read from the record,
 * which is changed in place.
 */
import { sendMedia } from './send-media';

it('sends only what is left after one of five media has failed', async () => {
  const names = [0, 1, 2, 3, 4].map((index) => `${index}.png`);
  const items = names.map((name) => ({ image: new File(['x'], name) as unknown }));
  const sent: string[] = [];
  let isOffline = true;
  const send = async (medium: unknown): Promise<string> => {
    const { name } = medium as File;
    if (name === '3.png' && isOffline) throw new Error('no network');
    sent.push(name);
    return `https://files.example/${name}`;
  };
  await expect(sendMedia([{ items }], send)).rejects.toThrow('no network');
  isOffline = false;
  // The four uploaded files are addresses by now, so this call finds only "3.png" to send.
  await sendMedia([{ items }], send);
  expect(items.map(({ image }) => image)).toEqual(names.map((name) => `https://files.example/${name}`));
  expect(sent.toSorted()).toEqual(names);
});

it('keeps the picture that is chosen while the former one is being sent', async () => {
  const wanted = new File(['y'], 'right.png');
  const page = { image: new File(['x'], 'wrong.png') as unknown, background: new File(['z'], 'gone.png') as unknown };
  const sending = sendMedia(page, async (medium) => `https://files.example/${(medium as File).name}`);
  // Both uploads have started by now, as the record is walked before the first wait.
  Object.assign(page, { image: wanted, background: null });
  await sending;
  expect(page).toEqual({ image: wanted, background: null });
});
