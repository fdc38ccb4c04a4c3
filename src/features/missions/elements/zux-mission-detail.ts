/** A mission before it is done: what it is about, where, until when, and buttons to start it. Also used for to-dos. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { lateElement } from '@design-system/cards/late-element';
import { formatNumber } from '@helpers/format';
import '@design-system/foundation/components/zux-button';
import { phoneLink } from '@design-system/foundation/fields/phone-link';
import { linkedMarkup } from '@design-system/foundation/fields/user-markup';
import { type DateInput, formatDate } from '@helpers/dates';
import { isWebHost } from '@helpers/device';
import { isAppOffline, readSession } from '@helpers/host-bridge';
import { translateStoredText, userDisplayName } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { type Given, type Raising, ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/zux-avatar';
import type { AvatarUser } from '@design-system/widgets/zux-avatar';
import type { ChartDefinition } from '@kpis/kpi-type';
import type { FormSlide, WorkflowStep } from '@models/form-definition/definition';
import type { FormField } from '@models/form-field';
import type { WorkflowHistoryEntry, WorkflowState } from './workflow-steps';
import { type DetailAction, factStyles, renderFact, renderPersonActions, renderReason, renderTyped } from './mission-fact';
import './zux-mission-contents';
import './zux-mission-heading';
import type { ShownMission } from './zux-mission-heading';
import './zux-mission-score';
import type { ScoreEntry } from './zux-mission-score';
import { missionDetailStyles } from './zux-mission-detail.styles';
import './zux-workflow-state';

type Person = AvatarUser & { _id?: string };

/**
 * An interface cannot redeclare an inherited property with an incompatible type, so the four
 * properties that get another shape here are omitted first.
 */
export interface DetailedMission extends Omit<ShownMission, 'location' | 'description' | 'owner' | 'todo'> {
  _id: string;
  status?: string;
  priority?: number;
  /**
   * A number counts as minutes, while a string is shown as it stands; see lengthOf.
   */
  duration?: string | number;
  comments?: string;
  isAssigned?: boolean;
  /** Whether the mission was created for its owner, not taken by him. */
  publishOnUsers?: boolean;
  hasWorkflow?: boolean;
  originalUnvalidatedReason?: string;
  unvalidatedReason?: string | null;
  refusal?: string;
  validFrom?: DateInput;
  validUntil?: DateInput;
  /**
   * Printed beside the creator, as the date of the request or of the to-do.
   */
  _ect?: DateInput;
  creator?: Person | null;
  /**
   * This id and creatorDisplayName stand in for the creator only if creator is missing and the
   * type is "service".
   */
  creatorRef?: string;
  creatorDisplayName?: string;
  owner?: Person | null;
  serviceData?: Record<string, unknown>;
  workflowHistory?: WorkflowHistoryEntry[];
  workflowState?: WorkflowState | null;
  location?: { contactname?: string; contactphone?: string; contactemail?: string; info?: string } | null;
  /**
   * The distanceMin is printed in metres. The steps of the workflow are shown only if hasWorkflow
   * is set as well.
   */
  description?: { text?: string; distanceMin?: number; workflow?: { steps?: WorkflowStep[] } | null } | null;
  todo?: { duedate?: DateInput; priority?: number; field?: FormField; fieldValue?: unknown; fieldExtra?: object };
}

/**
 * Titles of the description for particular mission types. A type without an entry gets
 * MISSIONDESCRIPTION in renderMission.
 */
const DESCRIPTIONS: Record<string, string> = { service: 'SERVICEDESCRIPTION', poll: 'POLLDESCRIPTION' };

@customElement('zux-mission-detail')
export class ZuxMissionDetailComponent extends ZuxElement {
  static override styles = [baseStyles, factStyles, missionDetailStyles];

  @property({ attribute: false }) mission?: DetailedMission | null;
  @property({ type: Number }) slidesNumber?: number;
  @property({ type: Number }) photosNumber?: number;
  @property({ type: Number }) questionsNumber?: number;
  /** The questions that the author of a request has answered. */
  @property({ attribute: false }) serviceSlides?: FormSlide[] | null;
  /**
   * The value is in percent and goes to the heading, after render has adapted it to the type.
   */
  @property({ attribute: false }) progress?: { value?: number } | null;
  @property({ type: Boolean }) isBookable = false;
  @property({ type: Boolean }) isUnbookable = false;
  /**
   * Enough on its own to show the footer, which then offers CONTINUE.
   */
  @property({ type: Boolean }) canParticipate = false;
  @property({ attribute: false }) charts?: ScoreEntry[] | null;
  @property({ attribute: false }) networkScore?: number | null;
  /**
   * Extra buttons for the people shown, handed on to renderPersonActions together with the person.
   */
  @property({ attribute: false }) extraActions?: DetailAction[] | null;
  @property({ type: Boolean }) animated = true;

  /**
   * The styles rely on this class to remove the padding and the inner scrolling for to-dos.
   */
  protected override hostClasses() {
    return { todo: this.mission?.type === 'todo' };
  }

  protected override render() {
    const { mission, progress, animated } = this;
    if (!mission?.type) return nothing;
    const isTodo = mission.type === 'todo';
    // The heading draws no bar for undefined and an empty one for null. A to-do without progress
    // therefore has no bar, while another mission turns undefined or 0 into null and gets an empty
    // bar. A value such as 40 passes unchanged in both cases.
    const shown = isTodo ? progress?.value : progress?.value || null;
    return html`
      <div class="scroll">
        <zux-mission-heading .mission=${mission as ShownMission} .progress=${shown} .animated=${animated}></zux-mission-heading>
        <div class="facts">${isTodo ? this.renderTodo(mission) : this.renderMission(mission)}</div>
        ${
          isTodo
            ? nothing
            : html`
                <zux-mission-score
                  header="PREVIOUSSCORE"
                  .charts=${this.charts}
                  .networkScore=${this.networkScore}
                  ?hidden=${!this.charts?.length}
                  @scoreSelected=${({ detail }: CustomEvent) => this.emit('showScoreChart', detail)}
                ></zux-mission-score>
              `
        }
        <slot></slot>
        <slot name="end"></slot>
      </div>
      ${isTodo ? nothing : this.renderFooter(mission)}
    `;
  }

  /**
   * Returns the rows in the order in which they appear. Rows without content become nothing,
   * either through renderRow or through a condition here, so the order can be changed without
   * leaving gaps.
   */
  private renderMission(mission: DetailedMission) {
    const { description, location, creatorRef, creatorDisplayName, owner, validFrom, validUntil } = mission;
    // Lists only contain the name of the author of a request.
    const named: Person | undefined = mission.type === 'service' ? { _id: creatorRef, username: creatorDisplayName } : undefined;
    // The full creator wins over the bare name. If neither yields a display name, the row for the
    // requestor is dropped further down.
    const creator = mission.creator ?? named;
    const { contactname, contactemail, contactphone } = location ?? {};
    // Missing parts are filtered out, so a contact with just a name and a phone number gives two
    // lines, the second one being a phone link.
    const contact = [contactname, contactemail, contactphone && phoneLink(contactphone)].filter(Boolean);
    // Without an owner id there is nobody to name. The user's own id is excluded too, so people do
    // not see themselves as the assignee.
    const isOthers = owner?._id && owner._id !== ownId();
    return [
      renderRow('NOTACCEPTED', 'warning', mission.refusal && reasonOf(mission.refusal)),
      renderRow(
        'GEOFENCINGDISTANCEMIN',
        'pin-selected',
        description?.distanceMin && `${formatNumber(description.distanceMin)} m`,
      ),
      renderRow('PRIORITY', 'priority', mission.priority && `P${mission.priority}`),
      renderRow(DESCRIPTIONS[mission.type ?? ''] ?? 'MISSIONDESCRIPTION', 'lesson', rich(description?.text)),
      ...this.renderPlace(mission, () => this.emit('selectLocation')),
      this.slidesNumber || this.photosNumber || this.questionsNumber
        ? renderRow('QUESTIONS', 'attachment', this.renderContents())
        : nothing,
      renderRow('MISSIONDURATION', 'ongoing', lengthOf(mission)),
      renderRow(
        'CONTACT',
        'contact',
        contact.length
          ? contact.map(
              (line) => html`
                <div>${line}</div>
              `,
            )
          : '',
      ),
      renderRow('NOTES', 'note', rich(mission.comments)),
      renderRow('ZUVEXAINFO', 'info', rich(location?.info)),
      renderRow('COMMENTS', 'comment', mission.originalUnvalidatedReason && renderTyped(mission.originalUnvalidatedReason)),
      creator && userDisplayName(creator) ? this.renderPerson('REQUESTOR', 'author', creator, mission._ect) : nothing,
      mission.hasWorkflow && description?.workflow?.steps ? renderSteps(mission) : nothing,
      !mission.hasWorkflow && isOthers
        ? this.renderPerson(mission.isAssigned || mission.publishOnUsers ? 'ASSIGNEE' : 'STARTEDBY', 'user', owner)
        : nothing,
      validFrom || validUntil ? renderRow('VALIDITY', 'calendar', periodOf(validFrom, validUntil)) : nothing,
      this.serviceSlides?.length ? renderRow('MYREQUEST', 'mission', this.renderRequest(mission)) : nothing,
    ];
  }

  /**
   * To-dos have their own set of rows. Creator and owner are both shown here, even if one of them
   * is the current user.
   */
  private renderTodo(mission: DetailedMission) {
    const { creator, owner, todo } = mission;
    const { field, fieldValue, fieldExtra, priority } = todo ?? {};
    // The form finds answers by the name of the field plus the suffix ".value". A field named
    // "shelf" with the value 3 therefore becomes { shelf: { value: 3 } }. Properties of fieldExtra
    // are placed beside the value and would replace it if they had the same key.
    const data = field && { [field.name]: { value: fieldValue, ...fieldExtra } };
    return [
      field && fieldValue ? renderRow('LINKEDTO', 'link', renderAnswers([field], data as object, 'inline')) : nothing,
      priority
        ? renderRow(
            'PRIORITY',
            'priority',
            renderAnswers(
              [{ name: 'p', type: 'starrating', hideLabel: true } as FormField],
              { p: { value: priority } },
              'inline',
            ),
          )
        : nothing,
      creator ? this.renderPerson('CREATEDBY', 'user', creator, mission._ect) : nothing,
      owner ? this.renderPerson('ASSIGNTO', 'user', owner) : nothing,
      ...this.renderPlace(mission),
      renderRow('MISSIONDURATION', 'ongoing', lengthOf(mission)),
      renderRow('COMMENTS', 'comment', mission.originalUnvalidatedReason && renderTyped(mission.originalUnvalidatedReason)),
      renderReason(mission),
    ];
  }

  /** The address of the user's own store is left out. */
  private renderPlace({ address, locationRef, aisle }: DetailedMission, open?: () => unknown) {
    // The Boolean check matters if neither the mission nor the session has a store: undefined
    // would equal undefined, and the address would be hidden as if it were the user's own.
    const isOwnStore = Boolean(locationRef) && locationRef === readSession<Session>()?.user?.locationRef;
    return [
      address && !isOwnStore ? renderRow('ZUVEXASTORE', 'map', address, open) : nothing,
      renderRow('AISLE', 'aisles', rich(aisle?.title)),
    ];
  }

  /**
   * A template is truthy even if it shows nothing, so renderRow could not detect that there are no
   * counts. That is why renderMission checks the three numbers before it calls this method.
   */
  private renderContents() {
    const { slidesNumber, photosNumber, questionsNumber } = this;
    return html`
      <zux-mission-contents
        .slidesNumber=${slidesNumber}
        .photosNumber=${photosNumber}
        .questionsNumber=${questionsNumber}
      ></zux-mission-contents>
    `;
  }

  private renderPerson(title: string, icon: string, user: Person, date?: DateInput) {
    const content = html`
      <span class="who">
        <zux-avatar size="small" aria-hidden="true" .user=${user}></zux-avatar>
        <span>${userDisplayName(user)} ${date ? formatDate(date, 'L') : nothing}</span>
      </span>
    `;
    return renderFact(title, icon, content, () => this.emit('showUser', user), renderPersonActions(this.extraActions, user));
  }

  /**
   * Joins the questions of all slides into one list, because renderAnswers puts them on a single
   * slide. Slides without items add nothing, and missing answers become an empty object.
   */
  private renderRequest({ serviceData }: DetailedMission) {
    return renderAnswers(
      (this.serviceSlides ?? []).flatMap(({ items }) => items ?? []),
      serviceData ?? {},
    );
  }

  /**
   * Needs at least one of the three flags, otherwise there is no footer at all. Which buttons
   * appear then depends on the status and on the connection.
   */
  private renderFooter({ status }: DetailedMission) {
    const { isBookable, isUnbookable, canParticipate } = this;
    // Answers that were refused can be thrown away, though somebody else has the next step.
    if (!isBookable && !isUnbookable && !canParticipate) return nothing;
    const size = isWebHost(this) ? 'medium' : 'large';
    // The answer is used twice: as the CSS class of the button and as the detail of the book
    // event.
    const button = (text: string, answer: string, color = 'app-color') => html`
      <zux-button class=${answer} size=${size} color=${color} @click=${(event: Event) => this.book(event, answer)}>
        ${translateKey(text)}
      </zux-button>
    `;
    // START appears only for a bookable mission without a status. In the other cases CONTINUE is
    // there, with UNBOOK before it if the mission can be given back and the app is online. For
    // example, a mission with a status and isUnbookable shows both buttons online, but only
    // CONTINUE offline.
    return html`
      <footer class="mission-footer">
        ${
          !status && isBookable
            ? button('START', 'start')
            : [isUnbookable && !isAppOffline() ? button('UNBOOK', 'unbook', 'light') : nothing, button('CONTINUE', 'continue')]
        }
      </footer>
    `;
  }

  /**
   * The click ends here, so that elements around the component receive the book event and not a
   * click of their own as well.
   */
  private book(event: Event, answer: string): void {
    event.stopPropagation();
    this.emit('book', answer);
  }
}

/**
 * Only the part of the session that is read here: the id for comparing owners, and the store for
 * hiding its address.
 */
interface Session {
  userId?: string;
  user?: { locationRef?: string };
}
/**
 * Read anew on each call, so a changed session takes effect with the next rendering.
 */
const ownId = (): string | undefined => readSession<Session>()?.userId;
/** Leaves out a missing start or end. */
function periodOf(from?: DateInput, until?: DateInput): string {
  // A missing date stays falsy here and is not formatted. At least one of the two must be set,
  // because the last line takes for granted that the end exists if the start does not;
  // renderMission checks this before the call.
  const [start, end] = [from, until].map((date) => date && formatDate(date, 'L LT'));
  if (start && end) return `${start} - ${end}`;
  return start ? translateKey('VALIDFROMDATE', { date: start }) : translateKey('VALIDUNTILDATE', { date: end });
}
/** The name of a refusal is also the key of its text. */
const reasonOf = (refusal: string) => html`
  <strong class="refusal">${translateKey(refusal)}</strong>
`;
/**
 * Stored text is translated first and then turned into markup with links. Empty text gives an
 * empty string and not a template, so that renderRow can leave the row out.
 */
const rich = (text?: string | null) => (text ? linkedMarkup(translateStoredText(text)) : '');

/**
 * Decides by truthiness: undefined, null, 0 and an empty string remove the row. Arrays and
 * templates count as content even if they are empty, so callers have to test those themselves, as
 * renderMission does with the contact lines.
 */
const renderRow = (title: string, icon: string, content: unknown, open?: () => unknown) =>
  content ? renderFact(title, icon, content, open) : nothing;

/** "inline" has no edge. */
const renderAnswers = (items: FormField[], data: object, className?: 'inline') =>
  lateElement('zux-form-dynamic', {
    ...(className && { className }),
    slides: [{ title: translateKey('GENERAL'), items }],
    data,
    suffix: '.value',
    forceReadonly: true,
    scrollable: false,
    animated: false,
    showRecap: false,
  });

/** Authors enter the duration in minutes. */
const lengthOf = ({ duration }: DetailedMission): string | undefined =>
  typeof duration === 'number' ? `${duration} min` : duration;

/**
 * The caller makes sure that there are steps. History and state may be missing and are passed on
 * as they are.
 */
const renderSteps = ({ description, workflowHistory, workflowState, status, owner }: DetailedMission) => html`
  <zux-workflow-state
    .steps=${description?.workflow?.steps}
    .history=${workflowHistory}
    .state=${workflowState}
    .status=${status}
    .owner=${owner}
  ></zux-workflow-state>
`;

declare global {
  interface HTMLElementTagNameMap {
    'zux-mission-detail': Raising<
      ZuxMissionDetailComponent,
      {
        book?: 'start' | 'continue' | 'unbook' | 'download' | 'book';
        showScoreChart?: ChartDefinition;
        showUser: Given;
      }
    >;
  }
}
