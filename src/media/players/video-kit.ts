/** Adds controls to a video. Their library loads while the video already plays. */
import type videojs from 'video.js';
import { standardLanguageTag } from '@helpers/locales';
import { currentLanguageCode, translateKey } from '@helpers/texts';
import { adoptLibrarySheet } from '@design-system/foundation/theme/library-sheet';

export type Kit = ReturnType<typeof videojs>;

interface Wishes {
  controls: boolean;
  type: string;
  /** Called by the button for the whole screen. */
  onFullscreen?: () => unknown;
}

/** Texts of the library for screen readers, with the client's text keys. */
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

/**
 * Adds the controls to a video that already plays. The library also takes over the box around it, which has the attribute
 * "data-vjs-player".
 */
export async function equipVideo(video: HTMLVideoElement, wishes: Wishes, isCurrent: () => boolean): Promise<Kit | undefined> {
  // Without this, the library would add a style sheet to the document, which does not reach into shadow roots.
  (globalThis as { VIDEOJS_NO_DYNAMIC_STYLE?: boolean }).VIDEOJS_NO_DYNAMIC_STYLE = true;
  const [{ default: library }, { videojsStyles }] = await Promise.all([
    wishes.type.startsWith('video/') ? import('video.js/core.es.js') : import('video.js'),
    import('../../../.generated/library-styles/videojs'),
  ]);
  if (!isCurrent()) return undefined;
  adoptLibrarySheet(video.getRootNode() as ShadowRoot, videojsStyles);
  // Errors are shown to the user instead of being logged.
  library.log.level('off');
  const { controls, onFullscreen } = wishes;
  const language = standardLanguageTag(currentLanguageCode());
  const kit = library(video, {
    controls,
    fill: true,
    // The library sets this language on its element as well.
    language,
    languages: { [language]: Object.fromEntries(Object.entries(WORDS).map(([word, key]) => [word, translateKey(key)])) },
    // Icons as drawings, since the library's icon font does not reach into shadow roots.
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

/** When the video ends just before a tap on "pause", the tap must not start it again. */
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

/** The library hides its bar until the video starts. As the video has started before the library loaded, this tells it so. */
function tellPlaying(kit: Kit): void {
  kit.hasStarted(true);
  kit.removeClass('vjs-paused');
  kit.addClass('vjs-playing');
  // Called directly, as an event of the library would start the video again.
  playToggleOf(kit)?.handlePlay();
}

function addFullscreenButton(library: typeof videojs, kit: Kit, onFullscreen: () => unknown): void {
  const Button = library.getComponent('Button');
  const button = new Button(kit, { className: 'vjs-fullscreen-control custom' });
  button.setIcon('fullscreen-enter');
  (button as unknown as { controlText(text: string): void }).controlText('Fullscreen');
  button.on(['click', 'touchend'], (event: Event) => {
    // Without this, a touch would also cause a click.
    event.preventDefault();
    event.stopPropagation();
    onFullscreen();
  });
  kit.getChild('ControlBar')?.addChild(button);
}
