/*
 * Checks that each photo keeps its own data when photos are added, replaced, removed or moved,
 * that ids survive a list set from outside, and how a limit turns into free room. The answers in
 * the first table are computed while the table is built, before its tests run; each test then
 * compares the finished value and extra data.
 */
import {
  type CaptureAnswer,
  type CaptureExtraData,
  type CaptureValue,
  changePhoto,
  recogniseIds,
  removePhotos,
  roomFor,
  takePhotos,
} from './photo-answer';

const LYON = [4.8, 45.7] as const;
const PARIS = [2.3, 48.8] as const;
const NICE = [7.2, 43.7] as const;
/**
 * The multiple flag decides how extra data is read: here under the index of each photo, in the
 * next helper directly on the answer.
 */
const list = (value: CaptureValue, extraData?: CaptureExtraData): CaptureAnswer => ({ multiple: true, value, extraData });
const one = (value: CaptureValue, extraData?: CaptureExtraData): CaptureAnswer => ({ multiple: false, value, extraData });

/**
 * Every photo has different data, so an entry, position or distance that ends up at the wrong
 * index shows in the result. Several cases share this object, so the tested functions must return
 * copies and leave it as it is.
 */
const three = list(['a', 'b', 'c'], {
  0: { drawings: 'on a' },
  1: { tags: ['b'] },
  2: { drawings: 'on c', tags: ['c'] },
  _geoloc: [LYON, PARIS, NICE],
  distance: [1, 2, 3],
  imageRecognitionResults: [{}],
});

type Case = [title: string, answer: CaptureAnswer, value: CaptureValue, extraData: CaptureExtraData];

// Removing index 1 from the three photos shows the renumbering: the entry of c moves from key 2 to
// key 1, and the distances 1, 2, 3 become 1, 3. Recognition results turn into null instead of
// disappearing, because the caller merges this data into what is stored, where an absent key would
// leave the old value. For the same reason, a replaced single photo gets null for its old drawing
// and position.
it.each<Case>([
  ['the first of several', takePhotos(list(null), [{ item: 'a', tags: ['x'] }]), ['a'], { 0: { tags: ['x'] } }],
  [
    'several at the end',
    takePhotos(list(['a'], { 0: { tags: ['x'] } }), [{ item: 'b' }, { item: 'c' }]),
    ['a', 'b', 'c'],
    { 0: { tags: ['x'] } },
  ],
  [
    'one in the place of another, of which nothing stays',
    takePhotos(three, [{ item: 'new', tags: ['new'] }], 2),
    ['a', 'b', 'new'],
    {
      0: { drawings: 'on a' },
      1: { tags: ['b'] },
      2: { tags: ['new'] },
      _geoloc: [LYON, PARIS, null],
      distance: [1, 2, null],
      imageRecognitionResults: null,
    },
  ],
  [
    'one less, while the others keep what is theirs',
    removePhotos(three, [1]),
    ['a', 'c'],
    {
      0: { drawings: 'on a' },
      1: { drawings: 'on c', tags: ['c'] },
      _geoloc: [LYON, NICE],
      distance: [1, 3],
      imageRecognitionResults: null,
    },
  ],
  ['nothing of several', removePhotos(list(['a', 'b']), [0, 1]), [], {}],
  ['a single photo', takePhotos(one(null), [{ item: 'a', tags: ['x'] }]), 'a', { tags: ['x'] }],
  [
    'a single photo in the place of another',
    takePhotos(one('a', { drawings: 'on a', tags: ['old'], _geoloc: LYON }), [{ item: 'b', tags: ['x'] }]),
    'b',
    { drawings: null, tags: ['x'], _geoloc: null },
  ],
  ['no single photo', removePhotos(one('a', { annotations: [{ text: 'Here' }] }), [0]), null, { annotations: null }],
  [
    'a position for a photo that has moved',
    changePhoto(list(['b', 'a']), '1', { position: LYON }),
    ['b', 'a'],
    { _geoloc: [null, LYON] },
  ],
  [
    'an address without its token',
    takePhotos(one(null), [{ item: 'https://a.example/b.jpg?token=1' }]),
    'https://a.example/b.jpg',
    {},
  ],
])('a photo answer holds %s', (_, answer, value, extraData) => {
  expect(answer.value).toEqual(value);
  // toEqual treats a key holding undefined like an absent key, but tells undefined from null
  // within a list, so gaps in positions and distances must be real nulls.
  expect(answer.extraData).toEqual(extraData);
  // Nothing may be lost when the data is stored as JSON.
  expect(JSON.parse(JSON.stringify(answer.extraData))).toEqual(extraData);
});

// Photos are matched at their own place first, then by address, then by place alone, and each id
// is given out once. In the last case the first a takes 1; the second finds no free a, while b and
// c claim 2 and 3 by address. Its own place belonged to b, whose id is gone, so it gets a new one.
it.each([
  ['the first of three is gone', ['b', 'c'], ['2', '3']],
  ['two have changed places', ['b', 'a', 'c'], ['2', '1', '3']],
  ['all were sent, and have new addresses', ['x', 'y', 'z'], ['1', '2', '3']],
  ['one came twice', ['a', 'a', 'b', 'c'], ['1', expect.any(String), '2', '3']],
])('photos are known again when %s', (_, items, ids) => {
  const before = ['a', 'b', 'c'].map((item, index) => ({ item, id: String(index + 1) }));
  expect(recogniseIds(items, before)).toEqual(ids);
});

// Three photos with a limit of 5 leave 2. With a limit of 2 the difference is -1, which is raised
// to 0. A limit of 0 or none at all means unlimited room.
it.each([
  [5, 2],
  [2, 0],
  [0, Infinity],
  [undefined, Infinity],
])('with three photos and a limit of %s there is room for %s', (max, room) => expect(roomFor(three, max)).toBe(room));
