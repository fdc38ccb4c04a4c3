import { html, nothing } from 'lit';
import { isIOSDevice, isNativeShell } from '@helpers/device';
import { animationsDisabled } from '@helpers/timelines';

export interface LoginBackground {
  backgroundColor?: string;
  backgroundSrc?: string;
  videoBackgroundUrl?: string;
}

/** The tenant's background of the login: a video or else a picture, with a colour over it. */
export function renderBackground({ backgroundColor: color, backgroundSrc: picture, videoBackgroundUrl: film }: LoginBackground) {
  return [
    film ? renderFilm(film) : nothing,
    picture && !film
      ? html`
          <img class="background" src=${picture} alt="" />
        `
      : nothing,
    color
      ? html`
          <div class="background tint ${color.startsWith('#') ? 'full' : ''}" style="background:${color}"></div>
        `
      : nothing,
  ];
}

function renderFilm(source: string) {
  const isIOSApp = isNativeShell() && isIOSDevice();
  const play = ({ target }: Event): void => {
    // In the app on iPhones `autoplay` comes too early, so the video is started here.
    if (isIOSApp && !animationsDisabled()) void (target as HTMLVideoElement).play().catch(() => undefined);
  };
  return html`
    <video
      class="background"
      src=${source}
      aria-hidden="true"
      tabindex="-1"
      loop
      playsinline
      .muted=${true}
      ?autoplay=${!isIOSApp && !animationsDisabled()}
      @loadedmetadata=${play}
    ></video>
  `;
}
