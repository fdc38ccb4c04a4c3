import { html } from 'lit';
import { customElement } from 'lit/decorators.js';
import { keyValueStore } from '@core/platform/key-value-store';
import { settings } from '@core/platform/settings';
import { loadElement, registerElements } from '@design-system/element-registry';
import { readSubtitles, srtToVtt } from '@helpers/subtitles';
import { notifyUi } from '@helpers/ui-state';
import { mount, unmountAll } from '@design-system/testing/mount';
import { EmbedPlayer } from './embed-player';
import { playerSize } from './player-size';
import { PlayerState, type VideoPlayer, type VideoPlayerType } from './player-state';
import { vimeoFrame, youtubeId } from './platform-addresses';
import { fallbackSources, playableSource, playerTypeOf, videoTypeOf } from './video-sources';
import type { ZuxVideoPlayerCoreComponent } from './zux-videoplayer-core';
import './zux-videoplayer-core';
import { ZuxVideoplayerVimeoComponent } from './zux-videoplayer-vimeo';

// The first row has Windows line ends, numbered blocks and fractions after a comma. The second has
// neither numbers nor fractions at first, and a block without times, which has to disappear.
it.each([
  ['1\r\n00:00:01,5 --> 00:00:02,250\r\nOne\r\nTwo\r\n\r\n12\r\n00:00:03 --> 00:00:04\r\nThree', '1 12', 'One\nTwo'],
  ['00:00:01 --> 00:00:02\nOne\nTwo\n\nno times at all\nat no time\n\n\n2\n00:00:03 --> 00:00:04\nThree', '', 'One\nTwo'],
])('reads the subtitles %j', (text, numbers, first) => {
  const file = srtToVtt(text);
  expect(file).toMatch(/^WEBVTT\n\n/);
  // Fractions come out with three digits after a point: `,250` becomes `.250`, and a time without
  // a fraction gets `.000`.
  expect(file).toContain(`--> 00:00:02.${numbers ? '250' : '000'}\n${first}\n\n`);
  expect(file).toContain('00:00:03.000 --> 00:00:04.000\nThree\n\n');
  // For the second row, splitting the empty text gives one empty string, so only a line break is
  // asked for.
  for (const number of numbers.split(' ')) expect(file).toContain(`\n${number}`);
  expect(file).not.toContain('no time');
});

it('reads subtitles that an older program has written', async () => {
  const written = new Uint8Array([0x64, 0xe9, 0x6a, 0xe0]);
  // The first blob has one byte for each letter, while `Blob` writes the string of the second as
  // UTF-8. Both have to give the same word.
  expect(await Promise.all([new Blob([written]), new Blob(['déjà'])].map(readSubtitles))).toEqual(['déjà', 'déjà']);
});

it('tries other forms of a video of the media host, and only the one of others', () => {
  const own = new URL('/cloudinary/t/upload/a.mov', location.href).href;
  // Cuts off everything up to and including `upload/`, which is 7 characters long, so that only
  // the changing part is compared.
  const names = fallbackSources(own).map((url) => url.slice(url.indexOf('upload/') + 7));
  // The order counts, as it is the order of the attempts: first the plain mp4, then the file as it
  // was uploaded, then the converted forms.
  expect(names).toEqual([
    ...['a.mp4', 'a.mov', 'vc_h265,w_1280,c_limit/a.mov', 'vc_vp9,w_1280,c_limit/a.webm'],
    ...['vc_auto,w_1280,c_limit/a.mov', 'vc_auto,w_1280/a.mov'],
  ]);
  // Compared as sets, because it only matters that no other address turns up, not how often this
  // one does.
  expect(new Set(fallbackSources('https://films.example/a.mov'))).toEqual(new Set(['https://films.example/a.mov']));
  // A `blob:` address has no ending, so the type comes from the extension given beside it.
  expect([videoTypeOf(own), videoTypeOf('blob:x', 'webm'), videoTypeOf('a.m3u8')]).toEqual([
    ...['video/mp4', 'video/webm', 'application/x-mpegURL'],
  ]);
});

// The host decides. An address of no known platform falls to `videojs`.
it.each([
  ['https://youtu.be/a-1?t=3', 'youtube'],
  ['https://vimeo.com/76979871/ab12', 'vimeo'],
  ['https://dai.ly/x1', 'dailymotion'],
  ['https://films.example/a.mp4', 'videojs'],
])('plays %s with the player "%s"', (url, type) => expect(playerTypeOf(url)).toBe(type));

it('finds a video by the address that people copy', () => {
  // The first and third ids are the last part of the path. In the second the path ends in `watch`,
  // so the parameter `v` has to win.
  expect(
    ['https://youtu.be/a-1?t=3', 'https://www.youtube.com/watch?v=a-1', 'https://www.youtube.com/embed/a-1'].map(youtubeId),
  ).toEqual(['a-1', 'a-1', 'a-1']);
  expect(vimeoFrame('https://vimeo.com/76979871/ab12')).toBe('https://player.vimeo.com/video/76979871?h=ab12');
});

it('gives upright videos their height on the phone, and their width on the desktop', () => {
  // On the phone the width is kept and the height is 300 / 0.75 = 400. On the web the 300 becomes
  // the height. Scaled up in width, half the room is used: 150 wide and 150 / 0.75 = 200 high.
  expect(playerSize(0.75, { room: 300 })).toEqual(['300px', '400px']);
  expect(playerSize(0.75, { room: 300, isWeb: true })).toEqual(['100%', '300px']);
  expect(playerSize(0.75, { room: 300, scaledUpInWidth: true })).toEqual(['150px', '200px']);
});

describe('a player', () => {
  // The calls that reached the platform, in their order. The tests compare the whole list, so a
  // call too many fails as well.
  const asked: string[] = [];
  let answers: (() => void)[] = [];
  // Empties the list before it resolves the promises, so calls made in response have to wait for
  // the next answer.
  const answer = (): void => answers.splice(0).forEach((next) => next());

  /** A platform that answers only when the test says so. */
  const connect = () => {
    // Writes the name down at the moment of the call, but leaves the promise open until
    // `answer()`. This lets a test look at the time in between.
    const note = (name: string) => () => {
      asked.push(name);
      return new Promise<void>((resolve) => answers.push(resolve));
    };
    // Unlike play and pause, seeking needs no answer.
    const seek = (seconds: number): unknown => asked.push(`seek ${seconds}`);
    return Promise.resolve({ play: note('play'), pause: note('pause'), getTime: () => 7, seek, destroy: () => undefined });
  };
  // The type `played`, which `open` gives to the core, leads to the element with this name.
  @customElement('zux-videoplayer-played')
  class PlayedPlayer extends EmbedPlayer {
    protected readonly type = 'vimeo';
    protected connect() {
      return connect();
    }
    /**
     * Makes the protected `tell` callable, so that a test can report a state as the platform
     * would.
     */
    say(state: PlayerState): void {
      this.tell(state);
    }
  }
  // Replaces only the connection, so the rest of the real Vimeo player stays under test.
  @customElement('zux-videoplayer-vimeoplayed')
  class PlayedVimeo extends ZuxVideoplayerVimeoComponent {
    protected override connect() {
      return connect();
    }
    say(state: PlayerState): void {
      this.tell(state);
    }
  }

  async function open(properties: Partial<ZuxVideoPlayerCoreComponent> = {}) {
    const told: string[] = [];
    const core = await mount<ZuxVideoPlayerCoreComponent>(html`
      <zux-videoplayer-core
        .type=${'played' as string as VideoPlayerType}
        .videoPlayerCoreParameters=${{ source: 'https://films.example/a' }}
        @played=${() => told.push('played')}
        @isPlaying=${() => told.push('isPlaying')}
      ></zux-videoplayer-core>
    `);
    Object.assign(core, properties);
    await core.updateComplete;
    return { core, told, player: core.renderRoot.querySelector('zux-videoplayer-played') as PlayedPlayer };
  }

  beforeEach(() => {
    asked.length = 0;
    answers = [];
  });
  afterEach(unmountAll);

  it('is never told to pause before it has begun to play', async () => {
    const { core } = await open();
    await core.playVideo();
    // Both calls have to return although the platform has not answered `play` yet. The pause is
    // held back until `answer()` has resolved it.
    await core.pauseVideo();
    await vi.waitFor(() => expect(asked).toEqual(['play']));
    answer();
    await vi.waitFor(() => expect(asked).toEqual(['play', 'pause']));
  });

  it('that has not played yet begins, goes to its place, and rests there', async () => {
    const { core, player, told } = await open({ preventAutoResume: true });
    // The player has not begun, so it is played first. Only after the answer and the report of
    // PLAYING do the seek and then the pause follow.
    await core.updateCurrentTime(12);
    await vi.waitFor(() => expect(asked).toEqual(['play']));
    answer();
    player.say(PlayerState.PLAYING);
    await vi.waitFor(() => expect(asked).toEqual(['play', 'seek 12', 'pause']));
    player.say(PlayerState.PLAYING);
    // Two reports of PLAYING give two `isPlaying`, but `played` only once.
    expect(told).toEqual(['isPlaying', 'played', 'isPlaying']);
  });

  it('that waits for its platform can be closed or enlarged at once', async () => {
    @customElement('zux-videoplayer-waiting')
    class WaitingPlayer extends PlayedPlayer {
      protected override connect() {
        // Never settles, so the player stays in its loading phase for the whole test.
        return new Promise<never>(() => undefined);
      }
    }
    const player = Object.assign(new WaitingPlayer(), { source: 'https://films.example/a' });
    await mount(html`
      <div>${player}</div>
    `);
    // Not awaited, as it would wait until the player loses patience after ten seconds.
    // `pauseVideo` returns at once because the phase is not `ready`, and the time falls back to
    // the missing `startTime`, which gives 0.
    void player.playVideo();
    await player.pauseVideo();
    expect(await player.getCurrentTime()).toBe(0);
  });

  it('of Vimeo goes on over the whole screen where it was within the page', async () => {
    const core = await mount<ZuxVideoPlayerCoreComponent>(html`
      <zux-videoplayer-core
        .type=${'vimeoplayed' as string as VideoPlayerType}
        .videoPlayerCoreParameters=${{ source: 'https://vimeo.com/1', startTime: 60 }}
      ></zux-videoplayer-core>
    `);
    // Nobody calls `playVideo` here: the start time alone makes the core begin. `answer()` is not
    // called either, so the seek to 60 has to come while `play` is still open.
    await vi.waitFor(() => expect(asked).toEqual(['play']));
    (core.renderRoot.querySelector('zux-videoplayer-vimeoplayed') as PlayedVimeo).say(PlayerState.PLAYING);
    await vi.waitFor(() => expect(asked).toEqual(['play', 'seek 60']));
  });
});

describe('a video that the browser does not let play', () => {
  afterEach(unmountAll);

  it('shows the second at which it was to begin', async () => {
    const core = await mount<ZuxVideoPlayerCoreComponent>(html`
      <zux-videoplayer-core
        .videoPlayerCoreParameters=${{ source: 'https://films.example/a', startTime: 12 }}
      ></zux-videoplayer-core>
    `);
    const player = core.renderRoot.querySelector('zux-videoplayer-videojs') as VideoPlayer;
    const sought: number[] = [];
    // Rejects as browsers do when a video may not start without a tap. The seek has to happen all
    // the same.
    player.playVideo = () => Promise.reject(new DOMException('A tap is needed', 'NotAllowedError'));
    player.updateCurrentTime = async (seconds) => sought.push(seconds);
    // Reports the ready state by hand, after both methods have been replaced. The event has to
    // bubble to get from the player to its parents.
    player.dispatchEvent(new CustomEvent('playerStateChanges', { detail: PlayerState.PLAYER_READY, bubbles: true }));
    await vi.waitFor(() => expect(sought).toEqual([12]));
  });
});

describe('a video of a platform', () => {
  // The modules are imported only when an element is needed, as in the app, so the test has to
  // wait for them with `loadElement`.
  registerElements({
    'zux-videoplayer-youtube': () => import('./zux-videoplayer-youtube'),
    'zux-videoplayer-dailymotion': () => import('./zux-videoplayer-dailymotion'),
  });
  afterEach(unmountAll);

  it.each([
    ['youtube', 'https://youtu.be/film-1'],
    ['dailymotion', 'https://dai.ly/film-1'],
  ] as const)('of %s asks nothing of it before the first tap', async (type, source) => {
    const made: unknown[] = [];
    const done: string[] = [];
    // Filled in by the constructor of `Player`, since only there are the event handlers known.
    // `own.playVideo` looks it up at each call and so finds the later function.
    const tell = { play: (): void => undefined };
    // In place of the platform's script, this one only sets a global variable that shows it has
    // run. Each type has its own variable, so the rows do not disturb each other.
    settings.addresses[`${type}Player`] = `data:text/javascript,window.asked${type}=1`;
    const own = {
      playVideo: () => tell.play(),
      pauseVideo: () => done.push('pause'),
      getCurrentTime: () => 3,
      destroy: () => undefined,
    };
    // Returning an object from a constructor replaces the new instance, so the caller gets `own`.
    // `onReady` waits for a timeout, as it must not come before the constructor has returned.
    class Player {
      constructor(_: HTMLElement, options: { videoId: string; events: Record<string, (event?: object) => void> }) {
        made.push(options.videoId);
        tell.play = () => options.events['onStateChange']({ data: 1 });
        setTimeout(() => options.events['onReady']());
        return own;
      }
    }
    // An element, because this platform reports its states as DOM events on the player itself.
    const other = Object.assign(document.createElement('div'), {
      play: () => other.dispatchEvent(new Event('play')),
      pause: () => done.push('pause'),
      currentTime: 3,
    });
    const player = (_: HTMLElement, { video }: { video: string }): HTMLElement => {
      made.push(video);
      // Delayed, so that the caller can add its listeners to the returned element first.
      setTimeout(() => other.dispatchEvent(new Event('apiready')));
      return other;
    };
    Object.assign(globalThis, { YT: { ready: (next: () => void) => next(), Player }, DM: { player } });

    const core = await mount<ZuxVideoPlayerCoreComponent>(html`
      <zux-videoplayer-core type=${type} .videoPlayerCoreParameters=${{ source, controls: true }}></zux-videoplayer-core>
    `);
    await loadElement(`zux-videoplayer-${type}`);
    await vi.waitFor(() => expect(core.renderRoot.querySelector(`zux-videoplayer-${type}`)).toBeTruthy());
    // Mounting alone must neither create a player nor run the platform's script.
    expect([made, `asked${type}` in globalThis]).toEqual([[], false]);
    // Listens before playing starts, as the event could otherwise be over by the time somebody
    // waits for it.
    const playing = new Promise((resolve) => core.addEventListener('isPlaying', resolve, { once: true }));
    await core.playVideo();
    await playing;
    expect([made, await core.getCurrentTime()]).toEqual([['film-1'], 3]);
    await core.pauseVideo();
    await vi.waitFor(() => expect(done).toEqual(['pause']));
  });
});

describe('a video', () => {
  afterEach(() => {
    // `play` is replaced on the prototype that all media elements share, so it has to be restored
    // for the next test.
    vi.restoreAllMocks();
    unmountAll();
  });

  it('is played from the copy on the device', async () => {
    // The copy is found by the file name alone: the folder `a` and the query `?x=1` play no part.
    await keyValueStore.set('kept.webm', 'data:video/webm;base64,AAAA');
    expect(await playableSource('https://films.example/a/kept.webm?x=1')).toBe('data:video/webm;base64,AAAA');
    expect(await playableSource('https://films.example/other.webm')).toBe('https://films.example/other.webm');
  });

  it('that cannot be played says so', async () => {
    const source = 'data:video/mp4;base64,AAAA';
    const core = await mount<ZuxVideoPlayerCoreComponent>(html`
      <zux-videoplayer-core .videoPlayerCoreParameters=${{ source, controls: true }}></zux-videoplayer-core>
    `);
    const player = core.renderRoot.querySelector('zux-videoplayer-videojs') as HTMLElement;
    // The message appears only after the player has given up on the source, hence the long
    // timeout.
    await vi.waitFor(() => expect(player.shadowRoot?.querySelector('[role=alert]')).toBeTruthy(), { timeout: 10_000 });
  });

  it.each([
    ['plays once the network is back', false, true],
    ['stays silent where somebody has gone on meanwhile', true, false],
  ])('that failed without a network %s', async (_, isLeft, plays) => {
    const source = 'data:video/mp4;base64,AAAA';
    const core = await mount<ZuxVideoPlayerCoreComponent>(html`
      <zux-videoplayer-core .videoPlayerCoreParameters=${{ source, controls: true }}></zux-videoplayer-core>
    `);
    let failures = 0;
    core.addEventListener('contentMissing', () => failures++);
    // Resolves without playing anything, and counts the calls.
    const play = vi.spyOn(HTMLMediaElement.prototype, 'play').mockResolvedValue();
    await core.playVideo();
    await vi.waitFor(() => expect(failures).toBe(1), { timeout: 10_000 });
    if (isLeft) await core.pauseVideo();
    // Forgets the calls of the first attempt, so that the last line counts only those made after
    // the notification.
    play.mockClear();
    notifyUi('offline');
    // The notification sets off a new attempt in both rows. The source still cannot be played, so
    // its end shows as the second failure, and only then is it certain whether `play` was called.
    await vi.waitFor(() => expect(failures).toBe(2), { timeout: 10_000 });
    expect(play.mock.calls.length > 0).toBe(plays);
  });
});
