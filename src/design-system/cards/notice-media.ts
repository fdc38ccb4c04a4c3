/** The small picture beside a notice. Of a film, it is the first frame. */
import { html } from 'lit';
import { isVideoFile } from '@helpers/file-types';
import '../widgets/zux-img';
import { lateElement } from './late-element';

const FILM = { controls: false, cover: true, preload: 'auto', preventAutoResume: true, iconSize: 'small' } as const;

export const renderNoticeMedia = (source: string, instant = false) =>
  isVideoFile(source)
    ? lateElement('zux-videoplayer-core', {
        readonly: true,
        blockControlAndAutoPlayOnTap: true,
        videoPlayerCoreParameters: { ...FILM, source },
      })
    : html`
        <zux-img .src=${source} .instant=${instant}></zux-img>
      `;
