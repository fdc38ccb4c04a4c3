/*
 * Lets several `CallRoom`s talk over a channel held in memory and checks what each knows of the
 * others after a lost connection, a change of device and signals with a wrong sender. `enter` adds
 * a person with his room, and whatever a room publishes reaches everybody in `people`, the sender
 * included, before `publish` returns. Streams connect later, so the checks for new ones wait.
 */
import { Subject } from 'rxjs';
import { CallRoom, type RoomServices } from './call-room';
import type { ConferenceStream, StreamType } from './conference';

interface Person {
  heard: Subject<unknown>;
  connected: Subject<void>;
  /** Set while the person has no connection: what he said in that time, which is sent when he is back. */
  kept?: unknown[];
}

/** The people in a channel that keeps no messages for those who are away. */
const people: Person[] = [];
/**
 * An empty `kept` counts as well, since `??` passes over only null and undefined: whoever is away
 * misses the message for good.
 */
const say = (message: unknown): void => people.forEach(({ heard, kept }) => kept ?? heard.next({ message }));

function enter(name: string) {
  const person: Person = { heard: new Subject(), connected: new Subject() };
  // Has to come before `room.enter()`, because the others answer its hello within that call.
  people.push(person);
  const [onEvent, onReplaced] = [vi.fn(), vi.fn()];
  const services = {
    realtime: {
      listen: () => person.heard,
      presence: () => new Subject(),
      connected$: person.connected,
      publish: (_: string, message: unknown) => (person.kept ? person.kept.push(message) : say(message)),
    },
    iceServers: [],
    tell: onEvent,
    onReplaced,
    // Thrown inside the `catch` of `attempt`, this becomes an unhandled rejection, which Vitest
    // counts as a failure.
    log: (error: unknown) => {
      throw error;
    },
  } as unknown as RoomServices;
  const room = new CallRoom('team', { externalId: name, name }, { audio: true, video: false }, services);
  room.enter();
  return { room, person, onEvent, onReplaced };
}

const streamOf = (type: StreamType): ConferenceStream => {
  const canvas = document.createElement('canvas');
  canvas.getContext('2d');
  return Object.assign(canvas.captureStream(), { type });
};

it('Whoever had no connection for a moment learns what the others in the call have changed', async () => {
  const [ada, ben] = [enter('ada'), enter('ben')];
  const seen = () => ben.room.participants.map(({ media, streams }) => ({ ...media, streams: streams.map(({ type }) => type) }));
  const away = (act: () => void): void => {
    ben.person.kept = [];
    act();
    ben.onEvent.mockClear();
    const { kept } = ben.person;
    // Cleared before sending, or `say` would skip ben and his new signals would be kept too.
    ben.person.kept = undefined;
    kept.forEach(say);
    ben.person.connected.next();
  };
  ada.room.send(streamOf('Camera'));
  await vi.waitFor(() => expect(seen()).toEqual([{ audio: true, video: false, streams: ['Camera'] }]));

  away(() => {
    ada.room.tellMedia({ audio: false, isRecording: true });
    ada.room.send(streamOf('ScreenShare'));
  });
  await vi.waitFor(() =>
    expect(seen()).toEqual([{ audio: false, video: false, isRecording: true, streams: ['Camera', 'ScreenShare'] }]),
  );
  expect(ben.onEvent.mock.calls.map(([{ type }]) => type)).toContain('streamUpdated');

  // Ben misses 'stopped'. His hello brings ada's 'here' with `sends` of ['Camera'], so `meetAgain`
  // forgets the screen, all without waiting.
  away(() => ada.room.stop('ScreenShare'));
  expect(seen()).toMatchObject([{ streams: ['Camera'] }]);
  // `people` is never emptied; a room that stayed would answer the hellos of the next test.
  for (const { room } of [ada, ben]) room.leave();
});

it('Whoever goes on at another device is not thrown out when the first one has its network back', () => {
  const colleague = enter('ada');
  const phone = enter('cleo');
  phone.person.kept = [];
  const desktop = enter('cleo');
  phone.person.kept = undefined;
  // The colleague ignores this hello, as he knows cleo by the desktop's id. The desktop answers it
  // with a plain hello, which calls the phone's `onReplaced`.
  phone.person.connected.next();
  expect([phone.onReplaced, desktop.onReplaced].map(({ mock }) => mock.calls.length)).toEqual([1, 0]);
  phone.room.leave();
  expect(colleague.room.participants.map(({ id }) => id)).toEqual([desktop.room.me.id]);
  for (const { room } of [colleague, desktop]) room.leave();
});

it('Nobody speaks for the device of somebody else in the call', async () => {
  const [ada, ben] = [enter('ada'), enter('ben')];
  const seen = () => ben.room.participants.flatMap(({ streams }) => streams.map(({ type }) => type));
  ada.room.send(streamOf('Camera'));
  await vi.waitFor(() => expect(seen()).toEqual(['Camera']));
  const info = { externalId: 'mallory', name: 'Mallory' };
  // If ben accepted these, the empty `sends` would make him drop ada's camera.
  for (const kind of ['hello', 'here']) say({ kind, sender_id: 'mallory', from: ada.room.me.id, info, media: {}, sends: [] });
  expect(seen()).toEqual(['Camera']);
  for (const { room } of [ada, ben]) room.leave();
});
