/** Sums up a finished mission: where it was done, by whom, how it was judged, and its score. Printed reports also have a title here. */
import { type TemplateResult, html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { getMissionStatusTags } from '@design-system/cards/tags/mission-tags';
import '@design-system/foundation/components/zux-icon';
import { type DateInput, formatDate } from '@helpers/dates';
import { readSession } from '@helpers/host-bridge';
import { translateStoredText } from '@helpers/text';
import { translateKey, translateLabel } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { type Raising, ZuxElement } from '@design-system/foundation/zux-element';
import { renderTag } from '@design-system/widgets/render-tag';
import '@design-system/widgets/zux-avatar';
import type { AvatarUser } from '@design-system/widgets/zux-avatar';
import '@design-system/widgets/zux-img';
import type { ChartDefinition } from '@kpis/kpi-type';
import type { WorkflowStep } from '@models/form-definition/definition';
import { type DetailAction, factStyles, renderFact, renderPersonActions, renderReason, renderTyped } from './mission-fact';
import './zux-mission-heading';
import type { ShownMission } from './zux-mission-heading';
import { missionResultsStyles } from './zux-mission-results.styles';
import './zux-mission-score';
import type { ScoreEntry } from './zux-mission-score';
import './zux-workflow-state';
import type { WorkflowHistoryEntry, WorkflowState } from './workflow-steps';

type Person = AvatarUser & { _id?: string };

/**
 * Location, description and owner are omitted from the base because they have another shape here.
 * Names such as ownerDisplayName and validatedBy are kept beside the user objects, so a person can
 * be shown even if the object is missing.
 */
export interface FinishedMission extends Omit<ShownMission, 'location' | 'description' | 'owner'> {
  locationRef?: string;
  location?: { title?: string; address?: string } | null;
  owner?: Person | null;
  ownerDisplayName?: string;
  needsRebooking?: boolean;
  assigneeOwnerDisplayName?: string;
  validatedBy?: string;
  validatedByUser?: Person | null;
  validatedDate?: DateInput;
  skipValidation?: boolean;
  visitType?: string;
  visitDescription?: string;
  unvalidatedReason?: string | null;
  workflowHistory?: WorkflowHistoryEntry[];
  workflowState?: WorkflowState | null;
  description?: {
    pdfHeaderPhoto?: string;
    pdfShowMissionInformation?: boolean;
    pdfShowMissionScoring?: boolean;
    pdfShowMissionAudit?: boolean;
    workflow?: { steps?: WorkflowStep[] } | null;
  } | null;
}

/**
 * The part of the session that matters here: the store hides its own address, and isExternal hides
 * the workflow.
 */
interface Session {
  user?: { locationRef?: string };
  isExternal?: boolean;
}

/**
 * Puts the facts about a mission together for the screen and for print. On screen the heading
 * element shows title and tags, in print renderTitle does so, and the pdf settings of the
 * description can switch off single sections. Clicks on facts leave as events (selectLocation,
 * selectUser, selectValidator, showScoreChart) for the parent to handle.
 */
@customElement('zux-mission-results')
export class ZuxMissionResultsComponent extends ZuxElement {
  static override styles = [baseStyles, factStyles, missionResultsStyles];

  @property({ attribute: false }) mission?: FinishedMission | null;
  /**
   * Switches to the printed layout: own title, no place, and sections that follow the pdf
   * settings.
   */
  @property({ type: Boolean }) isPdf = false;
  @property({ attribute: false }) charts?: ScoreEntry[] | null;
  @property({ attribute: false }) networkScore?: number | null;
  @property({ type: Boolean }) hasAudit = false;
  @property({ type: Number }) taskCount = 0;
  @property({ type: Number }) unsatisfactoryCount = 0;
  @property({ type: Number }) satisfactoryCount = 0;
  @property({ type: Number }) nonapplicableCount = 0;
  /** Buttons beside people, to call them or to write to them. */
  @property({ attribute: false }) extraActions?: DetailAction[] | null;

  protected override render() {
    const { mission, isPdf } = this;
    if (!mission) return nothing;
    const { pdfShowMissionInformation, pdfShowMissionScoring, pdfShowMissionAudit } = mission.description ?? {};
    // The settings count only in print, and only an explicit false hides a section. With
    // undefined, as in missions without a description, the section is printed.
    const isShown = (setting?: boolean) => !isPdf || setting !== false;
    // Covers several things at once: the tags in the printed title, the people and the reason. On
    // screen it is always true.
    const hasFacts = isShown(pdfShowMissionInformation);
    return html`
      <div class="mission-results ${isPdf ? 'pdf' : ''}">
        ${isPdf ? renderTitle(mission, hasFacts) : nothing}
        ${
          !isPdf && hasFacts
            ? html`
                <zux-mission-heading .mission=${mission as ShownMission}></zux-mission-heading>
              `
            : nothing
        }
        <div class="facts">
          ${this.renderPlace(mission)} ${hasFacts ? this.renderPeople(mission) : nothing} ${renderVisit(mission)}
          ${hasFacts ? renderReason(mission) : nothing}
          ${this.hasAudit && isShown(pdfShowMissionAudit) ? renderFact('AUDIT', 'step', this.renderCounts()) : nothing}
        </div>
        ${renderSteps(mission)}
        ${
          isShown(pdfShowMissionScoring) && this.charts?.length
            ? html`
                <zux-mission-score
                  display="large"
                  .isPdf=${isPdf}
                  .charts=${this.charts}
                  .networkScore=${this.networkScore}
                  @scoreSelected=${this.onScoreSelect}
                ></zux-mission-score>
              `
            : nothing
        }
      </div>
    `;
  }

  /** The address of the user's own store is left out. */
  private renderPlace({ locationRef, location, address, aisle }: FinishedMission) {
    // Undefined if there is no session or if the user has no store.
    const own = readSession<Session>()?.user?.locationRef;
    // A user without a store sees each address. With a store, the address is hidden if the mission
    // took place there. In print it is left out, because renderTitle already prints the address
    // below the title.
    const isShown = !this.isPdf && (location || address) && (!own || own !== locationRef);
    // The address of the location comes first, the one of the mission itself is the fallback. The
    // bdi element keeps an address in another writing direction from disturbing the text around
    // it.
    const place = html`
      ${
        location?.title
          ? html`
              <b>${location.title}</b>
              <br />
            `
          : nothing
      }
      <bdi>${location?.address || address}</bdi>
    `;
    return [
      isShown ? renderFact('ZUVEXASTORE', 'map', place, () => this.emit('selectLocation')) : nothing,
      aisle?.title ? renderFact('AISLE', 'aisles', aisle.title) : nothing,
    ];
  }

  /**
   * Up to three facts: who did the work, who judged it, and the priority. Each one disappears on
   * its own if its data is missing.
   */
  private renderPeople(mission: FinishedMission) {
    const { owner, ownerDisplayName, needsRebooking, assigneeOwnerDisplayName, type, priority, status } = mission;
    const { validated, validatedBy, validatedByUser, validatedDate, skipValidation } = mission;
    // A judgement needs a name and a real boolean. If validated is undefined or null, nobody has
    // decided yet, and testing for truthiness would mix that up with a rejection, which is false.
    const isJudged = !skipValidation && validatedBy && typeof validated === 'boolean';
    const { firstName, lastName } = validatedByUser ?? {};
    // Either part of the name is enough, so a lone last name is shown without a stray space. If
    // the user object has neither, the text in validatedBy is used.
    const judge = firstName || lastName ? [firstName, lastName].filter(Boolean).join(' ') : validatedBy;
    // If the mission must be booked again, the name of the assignee replaces the owner, as plain
    // text without an avatar.
    const worker = needsRebooking && assigneeOwnerDisplayName;
    const selectUser = () => this.emit('selectUser');
    const talkTo = (user?: Person | null) => renderPersonActions(this.extraActions, user);
    // A paused mission is shown here, too, and nobody has finished it.
    const end = status === 'archived' ? 'STARTEDBY' : 'FINISHEDBY';
    // Visits and kanban missions have fixed titles. Other types, and missions without a type, use
    // the title that depends on the status.
    const title = { visit: 'ZUVEXAUSER', kanban: 'ASSIGNEDTO' }[type ?? ''] ?? end;
    return [
      ownerDisplayName
        ? renderFact(title, 'user', worker || this.renderPerson(owner, ownerDisplayName), selectUser, talkTo(owner))
        : nothing,
      isJudged
        ? renderFact(
            validated ? 'VALIDATEDBY' : 'REJECTEDBY',
            validated ? 'validator' : 'rejector',
            this.renderPerson(validatedByUser, judge, validatedDate),
            () => this.emit('selectValidator'),
            talkTo(validatedByUser),
          )
        : nothing,
      priority ? renderFact('PRIORITY', 'priority', `P${priority}`) : nothing,
    ];
  }

  /**
   * The avatar needs the user object, but the name does not, so a person known only by name still
   * appears.
   */
  private renderPerson(user?: Person | null, name?: string, date?: DateInput) {
    return html`
      <span class="who">
        ${
          user
            ? html`
                <zux-avatar size="small" aria-hidden="true" .user=${user}></zux-avatar>
              `
            : nothing
        }
        <b dir="auto">${name}</b>
        ${
          date
            ? html`
                <span class="soft">${formatDate(date, 'L')}</span>
              `
            : nothing
        }
      </span>
    `;
  }

  /**
   * The third entry is a CSS class that colours the number. Whether the audit appears at all is
   * decided in render, through hasAudit and the pdf setting.
   */
  private renderCounts() {
    const counts: [key: string, count: number, color: string][] = [
      ['TASKS', this.taskCount, 'warning'],
      ['UNSATISFACTORY', this.unsatisfactoryCount, 'danger'],
      ['SATISFACTORY', this.satisfactoryCount, 'success'],
      ['NONAPPLICABLE', this.nonapplicableCount, 'black'],
    ];
    // Counts of 0 are left out: 2 tasks, 0 unsatisfactory, 5 satisfactory and 0 nonapplicable
    // answers give two entries.
    return counts.map(([key, count, color]) =>
      count > 0
        ? html`
            <div class="count ${color}">
              ${translateLabel(key)}
              <b>${count}</b>
            </div>
          `
        : nothing,
    );
  }

  /**
   * Passes the chosen chart on under the event name that parents of this element listen to. Lit
   * calls listeners from a template with the component as "this", so the method needs no binding.
   */
  private onScoreSelect({ detail }: CustomEvent): void {
    this.emit('showScoreChart', detail);
  }
}

/**
 * Used in print only, where the heading element is not rendered. The photo is optional, and
 * hasTags is false if the mission information is switched off in the pdf settings.
 */
function renderTitle(mission: FinishedMission, hasTags: boolean): TemplateResult {
  const { description, title, address } = mission;
  return html`
    ${
      description?.pdfHeaderPhoto
        ? html`
            <zux-img class="header-photo" .src=${description.pdfHeaderPhoto}></zux-img>
          `
        : nothing
    }
    <h1 dir="auto">${translateStoredText(title ?? '')}</h1>
    <p class="soft">${address}</p>
    ${
      hasTags
        ? html`
            <div class="tags">${getMissionStatusTags(mission as ShownMission, true, true).map(renderTag)}</div>
          `
        : nothing
    }
  `;
}

/**
 * Other types add nothing. A visit always has the description row, with a dash if no text was
 * entered, whereas the row for the kind of visit needs a value, which also serves as the key of
 * its text.
 */
const renderVisit = ({ type, visitType, visitDescription }: FinishedMission) =>
  type === 'visit'
    ? [
        visitType ? renderFact('VISITTYPE', 'flag', translateKey(visitType)) : nothing,
        renderFact('DESCRIPTION', 'mission', visitDescription ? renderTyped(visitDescription) : '–'),
      ]
    : nothing;

/**
 * External users do not see the workflow, on screen or in print. A mission without a history or
 * without steps has nothing to show here either.
 */
function renderSteps({ workflowHistory, workflowState, description, status, owner }: FinishedMission) {
  if (readSession<Session>()?.isExternal || !workflowHistory || !description?.workflow?.steps) return nothing;
  return html`
    <zux-workflow-state
      .steps=${description.workflow.steps}
      .history=${workflowHistory}
      .state=${workflowState}
      .status=${status ?? undefined}
      .owner=${owner}
    ></zux-workflow-state>
  `;
}

declare global {
  interface HTMLElementTagNameMap {
    'zux-mission-results': Raising<
      ZuxMissionResultsComponent,
      {
        /**
         * The type of the detail that onScoreSelect hands on from the score element.
         */
        showScoreChart: ChartDefinition;
      }
    >;
  }
}
