/**
 * The facts of a course or a campaign, in a narrow column beside it.
 *
 * @fires previewed
 * @fires translated
 */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../foundation/components/zux-button';
import '../foundation/components/zux-icon';
import { type DateInput, formatDate } from '@helpers/dates';
import { readSession } from '@helpers/host-bridge';
import { compactList } from '@helpers/objects';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../foundation/theme/base-styles';
import { css } from '../foundation/theme/css';
import { ZuxElement } from '../foundation/zux-element';
import '../widgets/overlays/zux-collapsible';
import { countText } from '../widgets/sections/count-text';
import '../widgets/zux-avatar';
import '../widgets/zux-tag';
import '../widgets/zux-tooltip';
import '../widgets/zux-truncate';

/**
 * Only the length of `items` is read, so slides, pages and sections of any content fit this shape.
 */
interface Holder {
  items?: readonly unknown[] | null;
}
/**
 * An entry of `allGroups` in the session. A set `roleType` marks a role, which `renderTeams`
 * leaves out.
 */
interface Group {
  _id: string;
  title?: string;
  icon?: { _downloadURL?: string } | null;
  roleType?: string;
}

/**
 * Passed as `maxLength` to `zux-truncate` for the names of both roles and teams.
 */
const SHORT_NAME = 21;
const SHORT_DESCRIPTION = 65;
/**
 * Adds up the items of all holders. A missing list, or a holder whose items are null, counts as 0:
 * lengths 2, 0 and 5 give 7.
 */
const countIn = (holders: readonly Holder[] | null | undefined): number =>
  (holders ?? []).reduce((sum, { items }) => sum + (items?.length ?? 0), 0);
/**
 * Goes by truthiness, so undefined and null also read as NO. Callers that want to tell "unknown"
 * from "no" must check before calling.
 */
const yesOrNo = (value: unknown): string => translateKey(value ? 'YES' : 'NO');

@customElement('zux-detail-bar')
export class ZuxDetailBarComponent extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        color: var(--ink);
        font-size: var(--font-size-14);
      }
      h2 {
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
        margin: var(--spacing-24) 0 var(--spacing-08);
        font-size: var(--font-size-16);
      }
      section:first-of-type h2 {
        margin-top: 0;
      }
      img {
        display: block;
        width: 100%;
        aspect-ratio: 16 / 9;
        margin-bottom: 0.75rem;
        border-radius: var(--border-radius-08);
        object-fit: cover;
      }
      p {
        margin: 0 0 0.75rem;
      }
      .size {
        color: var(--ink-soft);
      }
      .row {
        display: flex;
        flex-wrap: wrap;
        justify-content: space-between;
        gap: var(--spacing-04) var(--spacing-16);
        padding: var(--spacing-04) 0;
      }
      .row > :first-child {
        color: var(--ink-soft);
      }
      .row > :last-child {
        display: flex;
        flex-wrap: wrap;
        justify-content: flex-end;
        align-items: center;
        gap: var(--spacing-04);
        font-weight: var(--font-weight-700);
        overflow-wrap: anywhere;
      }
      zux-button {
        margin-top: 0.75rem;
      }
      zux-tooltip > zux-truncate {
        margin-inline-start: var(--spacing-08);
      }
    `,
  ];

  /**
   * Chooses between the course and campaign sections, and between counting lessons and fields. It
   * also removes the preview button and the timeline.
   */
  @property({ type: Boolean }) isCourse = false;
  /**
   * Affects a single word: whether the slides are counted as sections or as pages. It is
   * independent of `isCourse`, so a course normally needs both set.
   */
  @property({ type: Boolean }) isPlan = false;
  /** The sections of a course, or the pages of a campaign. */
  @property({ attribute: false }) slides?: readonly Holder[] | null;
  /** The sections of a course with their lessons. */
  @property({ attribute: false }) sections?: readonly Holder[] | null;
  @property({ type: Boolean }) isArchived = false;
  @property() image?: string;
  @property() description?: string;
  @property() status?: string;
  /**
   * Set as a property rather than a boolean attribute because three states matter: true, false,
   * and undefined, which is shown as "-".
   */
  @property({ attribute: false }) isActive?: boolean;
  @property() period?: string;
  /**
   * Null hides the row, while undefined shows it with NO. Passing null is therefore the way to say
   * that the fact does not apply.
   */
  @property({ attribute: false }) isFeatured?: boolean | null;
  /**
   * Here it is undefined that hides the row; false shows it with NO. This is the reverse of
   * `isFeatured`, so the two cannot be handled by one shared check.
   */
  @property({ attribute: false }) progressiveLessons?: boolean;
  @property() category?: string;
  @property({ type: Number }) points?: number;
  @property({ attribute: false }) tags?: readonly string[] | null;
  @property({ attribute: false }) competency?: { title?: string | null; icon?: string } | null;
  /** The ids of the users. */
  @property({ attribute: false }) assignedUsers?: readonly string[] | null;
  @property() language?: string;
  @property({ attribute: false }) translatedLanguages?: readonly string[] | null;
  /** The ids of teams. */
  @property({ attribute: false }) group?: readonly string[] | null;
  @property({ attribute: false }) roles?: readonly string[] | null;
  @property() uniqueKeyPrefix?: string;
  @property() type?: string;
  @property({ attribute: false }) campaign?: { recurrenceType?: string; todo?: { values?: unknown } | null } | null;
  @property({ attribute: false }) createdDate?: DateInput;
  @property({ attribute: false }) updatedDate?: DateInput;
  @property({ attribute: false }) publishedDate?: DateInput;
  @property({ attribute: false }) endDate?: DateInput;
  @property({ type: Boolean }) hideTranslateButton = false;
  @property({ attribute: false }) plan?: object | null;

  /**
   * Counts over `slides`, whereas `getLessonsCount` counts over `sections`. A course therefore
   * needs both lists: one for the number of sections, the other for the number of lessons.
   */
  getFieldsLength = (): number => countIn(this.slides);
  getLessonsCount = (): number => countIn(this.sections);
  /**
   * Formats the same date twice, as `L` and as `LT`, and puts a translated word between the two
   * parts. Callers check that the date exists first.
   */
  getDate = (date: DateInput): string => `${formatDate(date, 'L')} ${translateKey('ZUVEXAAT')} ${formatDate(date, 'LT')}`;

  /**
   * Lit renders the array in order, so the general part comes first and the timeline last.
   * `nothing` leaves no trace for a course.
   */
  protected override render() {
    return [
      this.renderGeneral(),
      this.isCourse ? this.renderCourse() : this.renderCampaign(),
      this.isCourse ? nothing : this.renderTimeline(),
    ];
  }

  private renderGeneral() {
    const { isCourse, isPlan, slides, isArchived, campaign } = this;
    // Ends up as false, undefined or whatever the campaign holds, so the paragraph tests it with
    // `Array.isArray`. An empty task list still passes that test and is shown as a count of 0.
    const tasks = this.type === 'todo' && campaign?.todo?.values;
    const parts = countText(slides?.length ?? 0, isPlan ? 'SECTIONS' : 'PAGES');
    // For a course with three slides, and sections holding 2, 0 and 5 lessons, the line joins a
    // count of 3 with a count of 7. When tasks are found, their count replaces this whole line.
    const inner = isCourse ? countText(this.getLessonsCount(), 'LESSONS') : countText(this.getFieldsLength(), 'FIELDS');
    return html`
      <section>
        <h2>
          ${translateKey('GENERAL')}
          ${
            isArchived
              ? html`
                  <zux-tag color="dark-to-light">${translateKey('PAUSEDCAMPAIGN')}</zux-tag>
                `
              : nothing
          }
        </h2>
        <p class="size">${Array.isArray(tasks) ? countText(tasks.length, 'TASKS') : `${parts} • ${inner}`}</p>
        ${isCourse ? nothing : this.renderButton('OPENPREVIEW', 'view', () => this.onPreview())}
      </section>
    `;
  }

  private renderCourse() {
    // Points default to 0 and the row needs more than 0, so a course without points gets no row.
    const { isActive, isFeatured, period, progressiveLessons, points = 0, competency, assignedUsers, status } = this;
    // The rows follow different rules for absent values. `status` may be undefined or empty, which
    // Lit renders as nothing. A `period` of "-" is treated as absent, while an unknown `isActive`
    // is written out as "-". An empty `assignedUsers` list still shows its row with 0; only a
    // missing list hides it.
    return html`
      <section>
        <h2>${translateKey('ZUVEXAINFO')}</h2>
        ${this.renderPicture()} ${this.renderDescription()}
        ${
          status &&
          this.renderRow(
            'STATUS',
            html`
              <zux-tag>${translateStoredText(status)}</zux-tag>
            `,
          )
        }
        ${this.renderRow('ACTIVE', typeof isActive === 'boolean' ? yesOrNo(isActive) : '-')}
        ${period && period !== '-' ? this.renderRow('PERIOD', period) : nothing}
        ${isFeatured === null ? nothing : this.renderRow('FEATUREDCOURSE', yesOrNo(isFeatured))}
        ${progressiveLessons === undefined ? nothing : this.renderRow('PROGRESSIVELESSONS', yesOrNo(progressiveLessons))}
        ${this.category ? this.renderRow('CATEGORY', translateStoredText(this.category)) : nothing}
        ${
          points > 0
            ? this.renderRow(
                'POINTS',
                html`
                  <zux-icon name="star" size="small" color="energized"></zux-icon>
                  ${points}
                `,
              )
            : nothing
        }
        ${this.renderTags()}
        ${
          competency?.title
            ? this.renderRow(
                'COMPETENCY',
                html`
                  <zux-tag size="medium" no-background>
                    <zux-icon slot="start" name=${competency.icon ?? 'medal'} size="small"></zux-icon>
                    ${translateStoredText(competency.title)}
                  </zux-tag>
                `,
              )
            : nothing
        }
        ${assignedUsers ? this.renderRow('USERSASSIGNED', String(assignedUsers.length)) : nothing} ${this.renderLanguages()}
        ${this.hideTranslateButton ? nothing : this.renderButton('GOOGLETRANSLATE', 'translate', () => this.onTranslate())}
      </section>
    `;
  }

  private renderCampaign() {
    const { uniqueKeyPrefix, type, campaign } = this;
    // A recurrence counts for missions only; for other types it is ignored even if the campaign
    // has one. The type is compared in lower case here and turned into upper case later for its
    // translation key.
    const recurrence = type === 'mission' && campaign?.recurrenceType;
    // Translation keys are built from the values: a `recurrenceType` of "weekly" looks up
    // CAMPAIGNWEEKLY, and the type "mission" looks up MISSION. A new type or recurrence therefore
    // needs a text under the matching key.
    return html`
      <section>
        <h2>${translateKey('ZUVEXAINFO')}</h2>
        ${
          uniqueKeyPrefix
            ? this.renderRow(
                'UNIQUEKEY',
                html`
                  <zux-tag>${uniqueKeyPrefix}</zux-tag>
                `,
              )
            : nothing
        }
        ${this.renderPicture()} ${this.renderDescription()}
        ${type ? this.renderRow('ZUVEXATYPE', translateKey(type.toUpperCase())) : nothing}
        ${recurrence ? this.renderRow('RECURRENCE', translateKey(`CAMPAIGN${recurrence.toUpperCase()}`)) : nothing}
        ${this.endDate ? this.renderRow('ENDDATE', this.getDate(this.endDate)) : nothing} ${this.renderLanguages()}
        ${this.renderTeams()}
        ${this.renderShort(
          'ROLES',
          (this.roles ?? []).map(
            (role) => html`
              <zux-truncate content=${translateKey(role)} .maxLength=${SHORT_NAME}></zux-truncate>
            `,
          ),
        )}
      </section>
    `;
  }

  private renderTimeline() {
    // The property names double as translation keys, and their order is the order of the rows.
    // Renaming one changes the label that is looked up.
    const dates = { CREATED: this.createdDate, LASTUPDATE: this.updatedDate, PUBLISHED: this.publishedDate };
    // Missing dates are skipped one by one, but the heading stays even when none is known.
    return html`
      <section>
        <h2>${translateKey('TIMELINE')}</h2>
        ${Object.entries(dates).map(([key, date]) => (date ? this.renderRow(key, this.getDate(date)) : nothing))}
      </section>
    `;
  }

  /**
   * The empty `alt` marks the picture as decoration, so screen readers pass over it.
   */
  private renderPicture() {
    return this.image
      ? html`
          <img src=${this.image} alt="" />
        `
      : nothing;
  }

  /**
   * The text is translated before it is shortened, so the limit applies to what the reader sees.
   * The whole text goes to `zux-truncate`, which does the shortening.
   */
  private renderDescription() {
    return this.description
      ? html`
          <p>
            <zux-truncate
              content=${translateStoredText(this.description)}
              .maxLength=${SHORT_DESCRIPTION}
              showEllipsisButton
            ></zux-truncate>
          </p>
        `
      : nothing;
  }

  /**
   * Translates the key itself, so callers must pass the bare key. The value is placed as it is and
   * may be a string, a template or an array of templates; stored texts must be translated
   * beforehand.
   */
  private renderRow(key: string, value: unknown) {
    return html`
      <div class="row">
        <span>${translateKey(key)}</span>
        <span>${value}</span>
      </div>
    `;
  }

  /** The first entries; a click shows the others. */
  private renderShort(key: string, entries: unknown[], shown = 1) {
    // Without entries there is neither a row nor a MORE section, so callers need no check of their
    // own.
    if (!entries.length) return nothing;
    // Splits the list at `shown` without losing or repeating an entry: three entries with `shown`
    // 2 put two in the row and one in the collapsible. With two entries the row takes both and no
    // collapsible is made.
    return [
      this.renderRow(key, entries.slice(0, entries.length > shown ? shown : undefined)),
      entries.length > shown
        ? html`
            <zux-collapsible header=${translateKey('MORE')}>${entries.slice(shown)}</zux-collapsible>
          `
        : nothing,
    ];
  }

  private renderTags() {
    const tags = (this.tags ?? []).map(
      (tag) => html`
        <zux-tag>${translateStoredText(tag)}</zux-tag>
      `,
    );
    // Shows two tags instead of the default one, so for Hygiene, Basics and Fresh only Fresh sits
    // behind MORE.
    return this.renderShort('ZUVEXATAGS', tags, 2);
  }

  /** The list of groups also contains roles, which are no teams. */
  private renderTeams() {
    // Read from the session on each render, not kept in a field. A missing session or list gives
    // no teams instead of an error.
    const all = readSession<{ allGroups?: Group[] }>()?.allGroups ?? [];
    // Without `group` the test yields undefined and nothing passes. The teams follow the order of
    // the session's list, not that of `group`, and an id that the session does not know is left
    // out.
    const teams = all.filter(({ _id, roleType }) => !roleType && this.group?.includes(_id));
    return this.renderShort(
      'TEAMS',
      teams.map(({ _id, title, icon }) => {
        // Falls back to the id, so the tooltip, the shortened name and the initial in the avatar
        // have a text to work with.
        const name = title ? translateStoredText(title) : _id;
        return html`
          <zux-tooltip placement="right" content=${name}>
            <zux-avatar
              size="small"
              .imgSrc=${icon?._downloadURL}
              .iconText=${icon ? undefined : name.slice(0, 1).toUpperCase()}
            ></zux-avatar>
            <zux-truncate content=${name} .maxLength=${SHORT_NAME}></zux-truncate>
          </zux-tooltip>
        `;
      }),
    );
  }

  private renderLanguages() {
    const { language, translatedLanguages } = this;
    // The row needs the original language and at least one translation; a course in a single
    // language shows none.
    if (!language || !translatedLanguages?.length) return nothing;
    // The original language comes first, and the set removes it if the translations repeat it:
    // "en" with ["en", "fr"] leaves en and fr. The comparison is made before the change to upper
    // case, so codes must be written alike to count as duplicates.
    const codes = [...new Set(compactList([language, ...translatedLanguages]))];
    return this.renderRow('TRANSLATEDIN', codes.map((code) => translateStoredText(code.toUpperCase())).join(', '));
  }

  /**
   * Handlers are passed as arrow functions that call the method on the component, which keeps
   * `this` and drops the click event.
   */
  private renderButton(key: string, icon: string, handler: () => void) {
    return html`
      <zux-button size="small" color="light" @click=${handler}>
        <zux-icon slot="start" name=${icon} size="small"></zux-icon>
        ${translateKey(key)}
      </zux-button>
    `;
  }

  /**
   * Only announces the click through an event with `true` as its detail value; opening the preview
   * is left to the listener.
   */
  onPreview(): void {
    this.emit('previewed', true);
  }

  onTranslate(): void {
    this.emit('translated', true);
  }
}
