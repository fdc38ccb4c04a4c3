/** The lines under the heading of a row: place, texts, dates, and pictures or videos among the texts. */
import { roleName } from '@helpers/role-name';
import { type TemplateResult, html, nothing } from 'lit';
import { inlineIcon } from '../../foundation/components/inline-icon';
import '../../foundation/components/zux-icon';
import { typedMarkdown, userMarkup, wordsOfMarkup } from '../../foundation/fields/user-markup';
import { isImageFile, isVideoFile } from '@helpers/file-types';
import { isCloudinaryUrl } from '@helpers/media-hosts';
import { translateKey } from '@helpers/texts';
import '../../widgets/zux-badge';
import '../../widgets/zux-img';
import type { CardEntry, CardText } from '../card-entry';
import { lateElement } from '../late-element';

/** What kind of row the lines stand in. */
export interface LineView {
  isQuestion: boolean;
  isChat: boolean;
  isSecondaryView: boolean;
  /** The row is a course to choose: each of its lines has an icon. */
  isSelection: boolean;
  /** A tooltip shows the whole line while the pointer rests on it. */
  hasTips: boolean;
}

export function renderLines(entry: CardEntry, view: LineView) {
  const { users, place, subheadings, subheadingPrefixes, date } = entry;
  const [author] = users ?? [];
  if (view.isQuestion && author) {
    return html`
      <div class="line">${author.role ? `${roleName(author.role)} • ` : ''}${date}</div>
    `;
  }
  const lines = (subheadings ?? []).map((line, index) => renderLine(line, index, entry, view));
  if (view.isChat) {
    return html`
      <div class="chat-line">
        ${(subheadingPrefixes ?? []).map(({ icon, color, text }) =>
          icon
            ? html`
                <zux-icon name=${icon} size="small" color=${color ?? nothing}></zux-icon>
              `
            : text,
        )}
        ${lines}
      </div>
    `;
  }
  return [place ? renderPlace(place, view) : nothing, ...lines];
}

const renderPlace = (place: CardText, view: LineView) => html`
  <div class="line" @mouseenter=${view.hasTips ? showTip : nothing}>
    ${inlineIcon('position')}
    <span class="words">${place}</span>
  </div>
`;

function renderLine(line: CardText | null | undefined, index: number, entry: CardEntry, view: LineView) {
  if (!line) return nothing;
  if (typeof line === 'string') {
    if (entry.isCommentMedia && view.isSecondaryView && !index) return nothing;
    if (isMediaLine(line, entry)) return renderMedia(line, entry.allowOrientation);
    if (view.isSecondaryView) {
      return html`
        <div class="line with-markdown" dir="auto">${typedMarkdown(line)}</div>
      `;
    }
  }
  return html`
    <div class="line" @mouseenter=${view.hasTips ? showTip : nothing}>
      ${
        view.isSelection
          ? html`
              <span class="todo">${inlineIcon('todo-quelm')}</span>
            `
          : nothing
      }
      <span class="words" dir="auto">${wordsOf(line, entry)}</span>
      ${
        view.isChat && entry.unreads
          ? html`
              <zux-badge color="danger" size="small" text=${entry.unreads}></zux-badge>
            `
          : nothing
      }
    </div>
  `;
}

function wordsOf(line: CardText, { allowCustomHtml, mentions }: CardEntry): unknown {
  if (typeof line !== 'string') return line;
  return allowCustomHtml || mentions?.length ? userMarkup(line) : wordsOfMarkup(line);
}

const isMediaLine = (line: string, { forceTextHeading }: CardEntry): boolean =>
  isCloudinaryUrl(line) || (/^\S+\.gif$/i.test(line) && !forceTextHeading);

/** The dates of a record, as lines with a clock or a flag. A phone has room for one: the last, which counts most. */
export function renderDates({ tagElements }: CardEntry, isWeb: boolean) {
  const dates = (tagElements ?? []).filter(({ isDate }) => isDate);
  return (isWeb ? dates : dates.slice(-1)).map(
    ({ due, innerHTML }) => html`
      <div class="line when ${due ?? ''}">
        ${inlineIcon(due ? 'flag' : 'clock')}
        <bdi>${innerHTML}</bdi>
      </div>
    `,
  );
}

const SMALL = { quality: 'eco' };

/** A picture or video in a row. A picture opens in full when it is tapped. */
export function renderMedia(url: string, keepsShape = false, className = ''): TemplateResult {
  if (isVideoFile(url)) {
    const videoPlayerCoreParameters = {
      source: url,
      controls: false,
      scaledUp: true,
      scaledUpWidth: true,
      cover: true,
      preventAutoResume: true,
    };
    return html`
      <div class="media round ${className}">
        ${lateElement('zux-videoplayer-core', { videoPlayerCoreParameters, blockControlAndAutoPlayOnTap: true })}
      </div>
    `;
  }
  return html`
    <button class="media ${className}" aria-label=${translateKey('PHOTO')} @click=${(event: Event) => openPicture(event, url)}>
      <zux-img
        class="subheading-container comment-image"
        type=${keepsShape ? 'default' : 'background'}
        .src=${url}
        .cloudinaryOptions=${SMALL}
        .scaledUp=${keepsShape}
        .scaledUpInWidth=${keepsShape}
        @errored=${markBroken}
        @loaded=${markWhole}
      ></zux-img>
    </button>
  `;
}

const markBroken = (event: Event): void => (event.currentTarget as HTMLElement).setAttribute('broken', '');
const markWhole = (event: Event): void => (event.currentTarget as HTMLElement).removeAttribute('broken');

async function openPicture(event: Event, url: string): Promise<void> {
  event.stopPropagation();
  if ((event.currentTarget as HTMLElement).querySelector('[broken]')) return;
  const [{ openPhotoEditor }, { saveFileToDevice }] = await Promise.all([
    import('../../foundation/overlays/media-viewers'),
    import('../../foundation/documents'),
  ]);
  const isSavable = isImageFile(url) || isVideoFile(url);
  const download = { icon: 'download', isVisible: () => !!url, handler: () => isSavable && saveFileToDevice(url) };
  await openPhotoEditor({ src: url, isReadonly: true, extraActions: [download] });
}

/** One tip for all rows: a list would otherwise hold hundreds. */
async function showTip(event: Event): Promise<void> {
  const line = event.currentTarget as HTMLElement;
  // Somebody only passes with the mouse: where the code is missing, the line stays cut, and no message comes.
  const tip = await import('./line-tip').catch(() => undefined);
  tip?.tipOf(line);
}
