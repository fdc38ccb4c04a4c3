/** The row of nearly every list: picture, name, place and time, progress, and state. */
import { type TemplateResult, html, nothing } from 'lit';
import { customElement, property, query } from 'lit/decorators.js';
import { guard } from 'lit/directives/guard.js';
import { inlineIcon, inlineIconStyles } from '../../foundation/components/inline-icon';
import '../../foundation/components/zux-icon';
import { isFirefoxBrowser, isWebHost } from '@helpers/device';
import { isDarkTheme } from '@helpers/colors';
import { removeTappedClass, toggleTappedClass } from '@helpers/tapped';
import { writtenName } from '@helpers/text';
import { baseStyles } from '../../foundation/theme/base-styles';
import { cssColor } from '../../foundation/fields/choices';
import { colorValue } from '../../foundation/theme/color-value';
import '../../widgets/zux-avatar';
import '../../widgets/zux-badge';
import '../../widgets/zux-tag';
import type { CardAction, CardEntry } from '../card-entry';
import { lateElement } from '../late-element';
import { ZuxCard } from '../zux-card';
import { type LineView, renderDates, renderLines, renderMedia } from './row-lines';
import { hasTagsRow, renderSigns, renderTagsRow } from './row-tags';
import { run } from './run';
import { cardListStyles } from './zux-card-list.styles';
import './zux-card-list-image';

/**
 * Number of faces shown before the rest are summed up as "+n".
 */
const MAX_AVATAR_DISPLAY = 3;

/**
 * One entry becomes a row of picture, content and end. Names tested with `has` choose between the
 * kinds of row: questions and comments add blocks below the row, chats and leaderboards change
 * parts inside it. Most parts are built by small render methods that return `nothing` when their
 * data is missing, so no empty boxes take up a gap.
 */
@customElement('zux-card-list')
export class ZuxCardListComponent extends ZuxCard {
  /**
   * The order matters: where two rules are equally specific, the later sheet wins, so the row's
   * own styles come last.
   */
  static override styles = [baseStyles, inlineIconStyles, cardListStyles];

  @property({ type: Boolean }) isMap = false;

  /**
   * Looked up in the rendered tree at each access, so it is found at the time of a touch, after
   * the row has been drawn.
   */
  @query('.outer-container') private container?: HTMLElement;

  /**
   * These names are what the `:host(...)` rules of the stylesheet select on, for example
   * `child-comment` for the indent and `verified` for the tinted ground. Renaming one here means
   * renaming it there. `verified` needs both a comment or answer and an icon of that name.
   */
  protected override hostClasses() {
    return {
      map: this.isMap,
      vip: this.entry?.vip,
      firefox: isFirefoxBrowser(),
      'is-dark-theme': isDarkTheme(),
      'secondary-view': this.isSecondaryView,
      'child-comment': this.entry?.isChildComment,
      next: this.entry?.isNext,
      verified: this.isSecondaryView && this.entry?.icons?.some(({ icon }) => icon === 'verified'),
    };
  }

  private get isQuestion(): boolean {
    return this.has('questions');
  }

  private get isChat(): boolean {
    return this.has('channel') || this.has('channels');
  }

  /** Comments and answers: text to read rather than a row to open. */
  private get isSecondaryView(): boolean {
    return ['comments', 'feedsComments', 'questionsAnswers'].some((name) => this.has(name));
  }

  /**
   * Decided by the data of the entry, unlike the test for the name `leaderboard` in `prepared`.
   * Points of 0 count as points, but a rank of 0 or an empty rank does not make a leaderboard row.
   */
  private get isLeaderboard(): boolean {
    const { rank, points } = this.entry ?? {};
    return Boolean(rank) && points !== undefined && points !== null;
  }

  protected override render() {
    const { entry } = this;
    if (!entry) return nothing;
    if (!this.isQuestion && !this.isSecondaryView) return this.renderRow(this.prepared(entry));
    // A question has its author in the row and its words in a block below; with `selected-content`
    // the row is dropped and the block stands alone. Comments get their tags under the row here,
    // because renderContent leaves out the end part for them.
    return html`
      ${this.isQuestion && this.has('selected-content') ? nothing : this.renderRow(this.prepared(entry))}
      ${this.isQuestion ? this.renderQuestion(entry) : nothing} ${this.isSecondaryView ? this.renderTags(entry) : nothing}
    `;
  }

  /** Some lists want other avatars or icons than the entry has. */
  private prepared(entry: CardEntry): CardEntry {
    // Changes are made on a copy, so the entry that was handed in keeps its own values for other
    // users of it.
    if (this.has('leaderboard')) return { ...entry, avatarSize: 'small' };
    if (this.has('calendarEvents') && !entry.imgSrc && !entry.users)
      return { ...entry, icon: 'image-offline', avatarIconSize: 'medium' };
    return entry;
  }

  private renderRow(entry: CardEntry) {
    const { imgSrc, users, icon, iconText, avatarSize = 'large' } = entry;
    // A list of users counts once it holds a real one, so [null] alone brings no picture. Rows for
    // `calendarEvents` get the element in any case, which keeps their headings in line.
    const hasPicture = imgSrc || users?.some((user) => !!user) || icon || iconText || this.has('calendarEvents');
    // The picture is hidden from screen readers when a heading already names the row. The faces
    // are placed once: outside the content on a phone, inside it on the web, where renderContent
    // adds them.
    return html`
      <div
        class="outer-container"
        @touchstart=${() => toggleTappedClass(this.container, this, true)}
        @touchend=${this.release}
        @touchcancel=${this.release}
      >
        ${
          this.isLeaderboard
            ? html`
                <div class="rank">${entry.rank}</div>
              `
            : nothing
        }
        ${
          hasPicture
            ? html`
                <zux-card-list-image
                  aria-hidden=${entry.heading ? 'true' : nothing}
                  class="picture ${avatarSize} ${this.givenClasses}"
                  .entry=${entry}
                  .isMap=${this.isMap}
                ></zux-card-list-image>
              `
            : nothing
        }
        ${this.renderContent(entry)} ${isWebHost(this) ? nothing : this.renderFaces(entry)}
        ${
          entry.showRightArrow
            ? html`
                <zux-icon name="arrow-right" size="small" color="dark-to-light"></zux-icon>
              `
            : nothing
        }
      </div>
    `;
  }

  /**
   * Serves both the end and the cancelling of a touch. Without the second, a touch that turns into
   * scrolling would leave the row looking pressed. As an arrow function in a field it keeps `this`
   * and stays the same listener through all renders.
   */
  private readonly release = (): void => removeTappedClass(this.container, this);

  private renderContent(entry: CardEntry) {
    const isWeb = isWebHost(this);
    const { heading, subheadings, imgSrc, icon, points, uiFields } = entry;
    // Used for its truth alone: it can be undefined or 0 as well as a boolean. It sets the class
    // `work`, on which the stylesheet hangs the columns for bar and state and the narrow layout.
    const isWork = entry.tagElements?.length && !this.isQuestion && !this.isSecondaryView && !this.isChat;
    // `center` needs both heading and subheadings to be missing; an empty list of subheadings
    // still counts as present. `news` marks a chat with something unread.
    const classes = `${imgSrc || icon ? 'has-image' : ''} ${!heading && !subheadings ? 'center' : ''} ${isWork ? 'work' : ''} ${
      this.isChat && entry.unreads ? 'news' : ''
    }`;
    // For a comment that consists of media, the first subheading holds the source. It is drawn
    // further down if it is a string; other values are passed over.
    const media = this.isSecondaryView && entry.isCommentMedia ? entry.subheadings?.[0] : undefined;
    // Points have two places: here on a phone, and beside the heading on the web, where
    // renderHeading adds them. `guard` builds the form anew when `uiFields` is another object, so
    // a change to its fields has to arrive as a new object; other updates of the row leave the
    // form alone.
    return html`
      <div class="content ${classes}">
        <div class="main ${this.isLeaderboard ? 'leaderboard' : ''}">
          ${this.renderHeadingRow(entry, isWeb)} ${this.renderTopActions(entry)}
          <div class="lines">
            ${renderLines(entry, this.lineView(isWeb))} ${this.isQuestion ? nothing : renderDates(entry, isWeb)}
          </div>
          ${this.isSecondaryView && entry.translationCallback ? this.renderTranslation(entry) : nothing}
        </div>
        ${this.isQuestion || this.isSecondaryView ? nothing : this.renderEnd(entry, isWeb)}
        ${!isWeb && typeof points === 'number' ? this.renderPoints(entry) : nothing} ${isWeb ? this.renderFaces(entry) : nothing}
        <slot name="content-slot"></slot>
        ${typeof media === 'string' ? renderMedia(media, entry.allowOrientation) : nothing}
        ${
          uiFields?.fields?.length
            ? html`
                <div class="ui-fields">
                  ${guard([uiFields], () =>
                    lateElement('zux-form-dynamic', {
                      slides: [{ items: uiFields.fields }],
                      data: uiFields.data,
                      suffix: entry.uiFieldsSuffix ?? '',
                      forceReadonly: true,
                      showRecap: false,
                      showTabs: false,
                      scrollable: false,
                    }),
                  )}
                </div>
              `
            : nothing
        }
      </div>
    `;
  }

  /**
   * Collects what the line renderer needs to know about this row, so that it does not depend on
   * the element. Tips are for the web, and one of the listed names is enough to turn them off.
   */
  private lineView(isWeb: boolean): LineView {
    return {
      isQuestion: this.isQuestion,
      isChat: this.isChat,
      isSecondaryView: this.isSecondaryView,
      isSelection: this.has('courseselection'),
      hasTips:
        isWeb && !['external', 'channel', 'channels', 'users', 'user', 'userranks', 'charttype'].some((name) => this.has(name)),
    };
  }

  private renderHeadingRow(entry: CardEntry, isWeb: boolean) {
    const { heading, date, distance, rightAction } = entry;
    // The heading of a question names its author; without an author there is none.
    const isNameless = this.isQuestion && !entry.users?.some((user) => !!user);
    // Without any of these the row would be an empty flex item that still takes a full line. A
    // date that is shown as a tag does not count, since it is not drawn here.
    if (!heading && !rightAction && !distance && (!date || entry.showDateAsTag)) return nothing;
    // For chats on a phone, except while selecting. It goes inside the date's element when a date
    // is shown, so the two stay together at the end, and stands by itself otherwise.
    const arrow =
      this.isChat && !isWeb && !this.has('selection-mode')
        ? html`
            <zux-icon name="arrow-right" size="small" color="stable-alt"></zux-icon>
          `
        : nothing;
    return html`
      <div class="heading-row">
        ${heading && !isNameless ? this.renderHeading(entry, isWeb) : nothing}
        ${this.isQuestion ? nothing : renderSigns(entry.tagElements)}
        ${
          date && !entry.showDateAsTag && !this.isQuestion
            ? html`
                <bdi class="date">${date} ${arrow}</bdi>
              `
            : arrow
        }
        ${rightAction ? renderLink(rightAction, 'right-action') : nothing}
        ${
          distance
            ? html`
                <span class="distance">
                  ${inlineIcon('position')}
                  <bdi>${distance}</bdi>
                </span>
              `
            : nothing
        }
      </div>
    `;
  }

  private renderHeading(entry: CardEntry, isWeb: boolean) {
    const { headingIcon, headingIconColor, headingColor, topLeftBadge, topRightBadge, points } = entry;
    // No text means no tag. The default colour applies when the entry gives no class, because a
    // default parameter steps in for undefined.
    const badge = (text: string | undefined, color = 'stable-light') =>
      text
        ? html`
            <zux-tag color=${color}>${text}</zux-tag>
          `
        : nothing;
    // Outside questions the list is empty, so `author` is undefined and the words below are the
    // heading itself. For a question the first user's name takes that place, and renderQuestion
    // shows the heading.
    const [author] = (this.isQuestion && entry.users) || [];
    // With a colour of its own the heading icon is light on a filled tile; without one it has no
    // ground and takes the colour of the app.
    return html`
      ${badge(topLeftBadge, entry.topLeftBadgeCssClass)}
      ${
        headingIcon
          ? html`
              <span class="heading-icon" style="background:${cssColor(headingIconColor) ?? 'none'}">
                <zux-icon name=${headingIcon} color=${headingIconColor ? 'light' : 'app-color'}></zux-icon>
              </span>
            `
          : nothing
      }
      <div class="heading ${entry.usersInline?.length ? 'with-users' : ''}">
        ${
          headingColor
            ? html`
                <i class="dot" style="background:${cssColor(headingColor) ?? 'none'}"></i>
              `
            : nothing
        }
        <span class="words" dir="auto">${author ? writtenName(author) : entry.heading}</span>
        ${isWeb && typeof points === 'number' && !this.has('hide-points') ? this.renderPoints(entry) : nothing}
      </div>
      ${badge(topRightBadge, entry.topRightBadgeCssClass)}
    `;
  }

  /**
   * Callers check for a number first, so 0 points are shown as 0. In a `locked` row a lock of the
   * avatar's size takes the place of the star, figure and arrow.
   */
  private renderPoints({ points, avatarSize = 'large' }: CardEntry) {
    if (this.has('locked')) {
      return html`
        <zux-avatar class="lock" size=${avatarSize} icon="lock"></zux-avatar>
      `;
    }
    return html`
      <span class="points">
        <zux-icon name="star" size="small" color="energized"></zux-icon>
        ${points}
        ${
          this.has('hide-right-arrow')
            ? nothing
            : html`
                <zux-icon name="arrow-right" size="small" color="stable"></zux-icon>
              `
        }
      </span>
    `;
  }

  private renderTopActions({ topActions }: CardEntry) {
    if (!topActions?.length) return nothing;
    // The action is passed on through an arrow function because `map` also hands over the index,
    // which renderLink would take as its class name.
    return html`
      <div class="top-actions">${topActions.map((action) => renderLink(action))}</div>
    `;
  }

  private renderEnd(entry: CardEntry, isWeb: boolean) {
    const { progress } = entry;
    // A progress of 0 is a value and is kept; undefined, null and an empty string mean there is
    // none.
    const hasProgress = progress !== undefined && progress !== null && progress !== '';
    // Asks beforehand whether tags will follow, so that a row with neither part has no empty end
    // that would take up a gap.
    if (!hasProgress && !hasTagsRow(entry, isWeb)) return nothing;
    return html`
      <div class="end">${hasProgress ? renderProgress(progress, entry.progressClass) : nothing} ${this.renderTags(entry)}</div>
    `;
  }

  /**
   * Shared by three places: the end of a normal row, the line under a comment, and the block of a
   * question. The flags tell the tag renderer which of them it is in.
   */
  private renderTags(entry: CardEntry) {
    return renderTagsRow(entry, { isWeb: isWebHost(this), isQuestion: this.isQuestion, isSecondaryView: this.isSecondaryView });
  }

  private renderFaces({ usersInline }: CardEntry) {
    const users = (usersInline ?? []).filter((user) => !!user);
    if (!users.length) return nothing;
    // Five people give 2 and the sign "+2" after three faces. Three give 0 and two give -1, and
    // neither shows a sign.
    const others = users.length - MAX_AVATAR_DISPLAY;
    return html`
      <div class="faces">
        ${users.slice(0, MAX_AVATAR_DISPLAY).map(
          (user) => html`
            <zux-avatar size="small" .user=${user}></zux-avatar>
          `,
        )}
        ${
          others > 0
            ? html`
                <zux-avatar size="small" iconText="+${others}"></zux-avatar>
              `
            : nothing
        }
      </div>
    `;
  }

  private renderTranslation({ heading, subheadings, translationCallback: load }: CardEntry) {
    // The texts are joined into one string because strings compare by value: new arrays with the
    // same words give an equal source, while a changed word gives a different one.
    return lateElement('zux-card-translation', { load, source: JSON.stringify([heading, subheadings]) });
  }

  /** A question or article with its picture or video at the side. */
  private renderQuestion(entry: CardEntry) {
    const { rightImageSrc, rightVideoSrc, icons, allowOrientation } = entry;
    // A video comes before an image when the entry has both.
    const media = rightVideoSrc || rightImageSrc;
    // The lines are drawn with `isQuestion` turned off, as they belong to the question's own words
    // here, while the row above draws its lines with the flag on. The rest of the view is the same
    // for both.
    return html`
      <div class="question ${media ? '' : 'no-img'}">
        <div class="question-words">
          <div class="question-title" dir="auto">${entry.heading}</div>
          ${renderLines(entry, { ...this.lineView(isWebHost(this)), isQuestion: false })}
          ${(icons ?? []).map(
            (icon) => html`
              <button class="icon-text" @click=${run(icon.handler)}>
                <zux-icon name=${icon.icon ?? ''} size="small" color=${icon.color ?? nothing}></zux-icon>
                <span class=${icon.textClass ?? ''}>${icon.text}</span>
              </button>
            `,
          )}
          ${this.renderTags(entry)}
        </div>
        ${media ? renderMedia(media, allowOrientation, 'right-media') : nothing}
      </div>
    `;
  }
}

const renderLink = ({ text, handler }: CardAction, className = ''): TemplateResult => html`
  <button class="link ${className}" @click=${run(handler)}>${text}</button>
`;

/**
 * Takes a number as a percentage and a string as words to show unchanged, so "40" gets no bar.
 */
function renderProgress(progress: number | string, color?: string) {
  // Rounded first and then kept within 0 and 100: 42.6 gives 43, 130 gives 100 and -5 gives 0. For
  // words it stays undefined, which the lines below use to tell the two apart.
  const share = typeof progress === 'number' ? Math.min(Math.max(Math.round(progress), 0), 100) : undefined;
  // A colour that can be resolved wins. Otherwise finished work has the success colour, and as the
  // rounded share is compared, 99.6 already counts as finished.
  const fill = colorValue(color) ?? (share === 100 ? 'var(--success)' : 'var(--app-color)');
  // The remainder by 100 is 0 for both 0 and 100, so neither is `under-way` and the stylesheet
  // keeps their track hidden; 43 leaves 43 and shows it. The number stays in the `bdi` even where
  // CSS shrinks it to no width, for screen readers.
  return html`
    <span
      class="progress icon-text ${color ?? ''} ${share === undefined ? 'words' : share % 100 ? 'under-way' : ''}"
      style="--share:${share ?? 0}%;--fill:${fill}"
    >
      <i class="track"></i>
      <bdi>${share === undefined ? progress : `${share} %`}</bdi>
    </span>
  `;
}
