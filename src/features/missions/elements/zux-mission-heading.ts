/** The top of a mission: its states, title, date and progress. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { type MissionRecord } from '@design-system/cards/entries/mission-entry';
import { getMissionStatusTags } from '@design-system/cards/tags/mission-tags';
import { type DateInput, formatDate } from '@helpers/dates';
import { translateStoredText } from '@helpers/text';
import { translateKey, translateLabel } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/overlays/zux-progress-bar';
import { renderTag } from '@design-system/widgets/render-tag';

export type ShownMission = MissionRecord & {
  type?: string;
  duedate?: DateInput;
  finishedDate?: DateInput;
  startTime?: DateInput;
  endTime?: DateInput;
  todo?: { duedate?: DateInput; reminderdate?: DateInput };
};

/**
 * Draws tags, title, dates and a progress bar from top to bottom. The choice of tags and dates
 * lies in the functions below the class, which depend on the mission alone, while render deals
 * with printing and progress.
 */
@customElement('zux-mission-heading')
export class ZuxMissionHeadingComponent extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
      }
      .tags {
        display: flex;
        flex-wrap: wrap;
        gap: var(--spacing-08);
      }
      h2 {
        margin: var(--spacing-08) 0 0;
        font-size: var(--font-size-24);
        font-weight: var(--font-weight-900);
        line-height: 1.25;
        overflow-wrap: anywhere;
      }
      .date {
        margin-top: var(--spacing-04);
        color: var(--ink-soft);
      }
      zux-progress-bar {
        display: block;
        margin-top: var(--spacing-16);
      }
    `,
  ];

  @property({ attribute: false }) mission?: ShownMission | null;
  /** In percent. Null shows an empty bar, undefined none. */
  @property({ attribute: false }) progress?: number | null;
  /**
   * Handed on to the progress bar and used for nothing else here.
   */
  @property({ type: Boolean }) animated = true;
  /** In a printed report the title stands elsewhere. */
  @property({ type: Boolean }) isPdf = false;

  protected override render() {
    const { mission, progress, isPdf } = this;
    if (!mission) return nothing;
    // A mission with a title has no h2 in a printed report, since the first branch then gives
    // false. Without a title, a visit falls back to the translated word for a visit, and other
    // types have no h2.
    const title = mission.title
      ? !isPdf && translateStoredText(mission.title)
      : mission.type === 'visit' && translateKey('VISIT');
    // Undefined and negative progress both remove the bar. Null passes the check, because
    // Number(null) is 0, and is drawn as 0 with the figure hidden. A progress of 0 looks the same,
    // while 40 shows the figure.
    return html`
      <div class="tags">${tagsOf(mission).map(renderTag)}</div>
      ${
        title
          ? html`
              <h2 dir="auto">${title}</h2>
            `
          : nothing
      }
      ${datesOf(mission).map(
        (date) => html`
          <div class="date">${date}</div>
        `,
      )}
      ${
        progress === undefined || Number(progress) < 0
          ? nothing
          : html`
              <zux-progress-bar
                .animated=${this.animated}
                .progressValue=${progress ?? 0}
                .percentProgressColorScheme=${false}
                progressBarCustomColor="app-color"
                ?hideProgressValue=${!progress}
              ></zux-progress-bar>
            `
      }
    `;
  }
}

/** Leaves out dates that are shown below already, unless they are urgent. */
const tagsOf = (mission: ShownMission) =>
  getMissionStatusTags({ ...mission, priority: null }, true, true).filter(
    ({ isDate, due }) => !isDate || mission.status === 'finished' || due === 'late' || due === 'soon',
  );

const labelled = (key: string, date: DateInput): string => `${translateLabel(key)} ${formatDate(date, 'L')}`;
const timeOf = (time?: DateInput): string => (time ? formatDate(time, 'LT') : '');

/**
 * Returns one string for each line below the title. The order of the checks sets the priority:
 * to-dos first, then the due date, then the finished date.
 */
function datesOf({ type, todo, duedate, finishedDate, startTime, endTime }: ShownMission): string[] {
  if (type === 'todo') {
    // A to-do always has a line about its due date, even if that only says that there is none. A
    // reminder adds a second line.
    const due = todo?.duedate ? labelled('DUEDATE', todo.duedate) : translateKey('NODUEDATE');
    return todo?.reminderdate ? [due, labelled('REMINDER', todo.reminderdate)] : [due];
  }
  // The due date wins, so a finished mission that had one still shows it, and the code below sees
  // only missions without one.
  if (duedate) return [labelled('DUEDATE', duedate)];
  if (!finishedDate) return [translateKey('NODUEDATE')];
  // Finished missions of other types get no line here; tagsOf keeps the date tags of missions with
  // the status "finished".
  if (type !== 'visit') return [];
  // A visit from 9:00 to 10:30 gives the label, the date and "9:00 - 10:30" in the format of the
  // locale. Without times, trim removes the space left after the date.
  return [`${labelled('ZUVEXADATE', finishedDate)} ${timeOf(startTime)}${endTime ? ` - ${timeOf(endTime)}` : ''}`.trim()];
}
