/** The controls of videos. Their library loads beside the video itself, which does not wait for them. */
import type videojs from 'video.js';
import { standardLanguageTag } from '@design-system/foundation/helpers/locales';
import { currentLanguageCode, translateKey } from '@design-system/foundation/helpers/texts';
import { adoptLibrarySheet } from '@design-system/foundation/theme/library-sheet';

export type Kit = ReturnType<typeof videojs>;

interface Wishes {
  controls: boolean;
  type: string;
  /** The library's icons stand in a font, which does not reach into shadow roots: these are drawings. */
  onFullscreen?: () => unknown;
}

/** The library's own words, which screen readers hear. */
const WORDS = {
  Play: 'PLAY',
  Pause: 'PAUSE',
  Replay: 'PLAYAGAIN',
  Mute: 'SOUNDOFF',
  Unmute: 'SOUNDON',
  Fullscreen: 'FULLSCREEN',
  Subtitles: 'SUBTITLES',
  Captions: 'SUBTITLES',
  'subtitles off': 'SUBTITLESOFF',
  'captions off': 'SUBTITLESOFF',
  'Progress Bar': 'PLAYINGTIME',
  'Volume Level': 'VOLUME',
  'Video Player': 'VIDEO',
};

/** `video` plays already, within a box with the attribute "data-vjs-player", which the library takes as its own. */
export async function equipVideo(video: HTMLVideoElement, wishes: Wishes, isCurrent: () => boolean): Promise<Kit | undefined> {
  // It would write its sizes into the document, where shadow roots do not see them.
  (globalThis as { VIDEOJS_NO_DYNAMIC_STYLE?: boolean }).VIDEOJS_NO_DYNAMIC_STYLE = true;
  const [{ default: library }, { videojsStyles }] = await Promise.all([
    wishes.type.startsWith('video/') ? import('video.js/core.es.js') : import('video.js'),
    import('../../../.generated/library-styles/videojs'),
  ]);
  if (!isCurrent()) return undefined;
  adoptLibrarySheet(video.getRootNode() as ShadowRoot, videojsStyles);
  // What goes wrong is told to the user.
  library.log.level('off');
  const { controls, onFullscreen } = wishes;
  const language = standardLanguageTag(currentLanguageCode());
  const kit = library(video, {
    controls,
    fill: true,
    // It writes it into the page, too.
    language,
    languages: { [language]: Object.fromEntries(Object.entries(WORDS).map(([word, key]) => [word, translateKey(key)])) },
    experimentalSvgIcons: true,
    bigPlayButton: false,
    posterImage: false,
    errorDisplay: false,
    textTrackSettings: false,
    userActions: { doubleClick: false },
    controlBar: { fullscreenToggle: false, pictureInPictureToggle: false, remainingTimeDisplay: false },
  });
  if (onFullscreen) addFullscreenButton(library, kit, onFullscreen);
  if (!video.paused) tellPlaying(kit);
  keepEnd(kit);
  return kit;
}

interface PlayToggle {
  on(event: string, listener: () => void): void;
  handlePlay(): void;
  handleClick(event: Event): void;
}

const playToggleOf = (kit: Kit): PlayToggle | undefined =>
  kit.getChild('ControlBar')?.getChild('PlayToggle') as PlayToggle | undefined;

/** A finger that comes for the pause while the film ends does not play it anew. */
function keepEnd(kit: Kit): void {
  const toggle = playToggleOf(kit);
  if (!toggle) return;
  let isPause = false;
  const press = toggle.handleClick.bind(toggle);
  toggle.on('pointerdown', () => (isPause = !kit.paused()));
  toggle.handleClick = (event) => {
    if (!isPause || !kit.ended()) press(event);
    isPause = false;
  };
}

/** It hides its bar until it has heard of the beginning, which was before its time. */
function tellPlaying(kit: Kit): void {
  kit.hasStarted(true);
  kit.removeClass('vjs-paused');
  kit.addClass('vjs-playing');
  // An event of the kit would play the video anew.
  playToggleOf(kit)?.handlePlay();
}

function addFullscreenButton(library: typeof videojs, kit: Kit, onFullscreen: () => unknown): void {
  const Button = library.getComponent('Button');
  const button = new Button(kit, { className: 'vjs-fullscreen-control custom' });
  button.setIcon('fullscreen-enter');
  (button as unknown as { controlText(text: string): void }).controlText('Fullscreen');
  button.on(['click', 'touchend'], (event: Event) => {
    // A touch is followed by its click.
    event.preventDefault();
    event.stopPropagation();
    onFullscreen();
  });
  kit.getChild('ControlBar')?.addChild(button);
}
