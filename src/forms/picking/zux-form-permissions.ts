/** Shows with whom a record is shared and with which roles, with buttons to add and remove people. */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '@design-system/cards/zux-entity';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/components/zux-ion-scroll';
import { iconButton, iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import { userDisplayName } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/lists/zux-virtual-scroll';
import { pickFrom } from './pick-from';
import { type SharedPerson, type SharedUser, type SharingRole, sharedPeople, sharingOf, withRole } from './sharing';
import { permissionsStyles } from './zux-form-permissions.styles';

/**
 * Offered when availableRoles is null or undefined; an empty list counts as given and offers none
 * of these. The owner role is missing here because chooseRole adds it only with canChangeOwner.
 */
const ROLES: SharingRole[] = ['editor', 'viewer', 'publisher'];
/**
 * The role becomes part of the text key, so "editor" looks up ROLEEDITOR. A new role therefore
 * needs a text of its own.
 */
const textOf = (role?: SharingRole): string => translateKey(role ? `ROLE${role.toUpperCase()}` : 'CHOOSEROLE');

/**
 * @fires saveClicked with the ids by role
 * @fires userRolesUpdated with the same, after each change
 * @fires addClicked
 * @fires closeClicked
 */
@customElement('zux-form-permissions')
export class ZuxFormPermissions extends ZuxElement {
  /**
   * The element's own rules come last, so they win over equally specific ones of the shared
   * styles.
   */
  static override styles = [baseStyles, iconButtonStyles, permissionsStyles];

  @property({ attribute: false }) owner?: SharedUser | null;
  /** The creator of the record, who keeps all rights even if somebody else owns it. */
  @property({ attribute: false }) creator?: SharedUser | null;
  @property({ attribute: false }) editors: SharedUser[] = [];
  @property({ attribute: false }) viewers: SharedUser[] = [];
  @property({ attribute: false }) publishers: SharedUser[] = [];
  /** People who need a role before the changes can be saved. */
  @property({ attribute: false }) undefinedUserRoles: SharedUser[] = [];
  @property({ attribute: false }) availableRoles?: SharingRole[] | null;
  /** The greatest number of people besides the owner. */
  @property({ type: Number }) maxUsersCount?: number | null;
  @property({ type: Boolean }) canChangeOwner = false;
  /**
   * The working list behind the rows. Changes by the user replace this list and leave the
   * properties above untouched.
   */
  @state() private people: SharedPerson[] = [];

  /**
   * Builds the list before rendering, so the same update already shows it. A new value for one of
   * the six named properties rebuilds it from the properties, which drops changes that exist only
   * in the working list. Other properties, such as maxUsersCount, leave it alone.
   */
  protected override willUpdate(changed: PropertyValues): void {
    super.willUpdate(changed);
    const lists = ['owner', 'creator', 'editors', 'viewers', 'publishers', 'undefinedUserRoles'];
    if (lists.some((name) => changed.has(name))) this.people = sharedPeople(this);
  }

  protected override render() {
    const { people, maxUsersCount } = this;
    // The creator counts towards the limit and the owner does not: with a limit of 3, an owner, a
    // creator and two viewers are full. Zero or null means no limit.
    const isFull = !!maxUsersCount && people.filter(({ role }) => role !== 'owner').length >= maxUsersCount;
    return html`
      <header>
        <h2>${translateKey('MANAGEPERMISSIONS')}</h2>
        ${iconButton({ icon: 'close', label: translateKey('CLOSE'), size: 'medium', action: () => this.emit('closeClicked') })}
      </header>
      <div class="row head">
        <span>${translateKey('PEOPLECOUNT', { smart_count: people.length })}</span>
        <span class="role">${translateKey('ROLE')}</span>
      </div>
      <main>
        <zux-ion-scroll showScrollbar>
          <zux-virtual-scroll .items=${people} .renderItem=${this.renderPerson} .approxItemHeight=${72}></zux-virtual-scroll>
        </zux-ion-scroll>
      </main>
      <footer>
        <zux-button fill="outline" ?disabled=${isFull} @click=${() => this.emit('addClicked')}>
          ${translateKey('ADDPEOPLE')}
        </zux-button>
        <zux-button ?disabled=${people.some(({ role }) => !role)} @click=${() => this.emit('saveClicked', sharingOf(people))}>
          ${translateKey('ZUVEXASAVE')}
        </zux-button>
      </footer>
    `;
  }

  /**
   * An arrow function in a field keeps its "this" when the virtual scroll calls it, and it stays
   * the same function from one render to the next.
   */
  private readonly renderPerson = (person: SharedPerson) => {
    const { user, role } = person;
    const name = userDisplayName(user);
    // These two rows get neither a role menu nor a delete button. Ownership can only be changed
    // here from the row of another person.
    const isFixed = role === 'owner' || role === 'creator';
    return html`
      <div class="row" data-id=${user._id}>
        <zux-entity .item=${user} entityType="user" displayType="card-list" readonly isLast></zux-entity>
        <button
          type="button"
          class=${role ? 'role' : 'role missing'}
          aria-label=${`${translateKey('ROLE')}: ${name}`}
          ?disabled=${isFixed}
          @click=${({ currentTarget }: Event) => this.chooseRole(currentTarget as HTMLElement, person)}
        >
          ${textOf(role)}
          ${
            isFixed
              ? nothing
              : html`
                  <zux-icon name="arrow-down" size="small"></zux-icon>
                `
          }
        </button>
        <span class="last">
          ${
            isFixed
              ? nothing
              : iconButton({ icon: 'delete', label: `${translateKey('REMOVE')} ${name}`, action: () => this.takeOut(person) })
          }
        </span>
      </div>
    `;
  };

  /**
   * Opens the choice at the clicked button, with the current role passed along. "owner" comes
   * first in the choices if it may be given away.
   */
  private async chooseRole(button: HTMLElement, { user, role }: SharedPerson): Promise<void> {
    const roles: SharingRole[] = [...(this.canChangeOwner ? (['owner'] as const) : []), ...(this.availableRoles ?? ROLES)];
    const choices = roles.map((each) => ({ _id: each, title: textOf(each) }));
    const chosen = (await pickFrom(button, choices, role)) as SharingRole | undefined;
    // Nothing is changed or emitted when no role comes back or it is the one the person already
    // has. The new role goes into the list as it is after the wait, not as it was at the click.
    if (chosen && chosen !== role) this.change(withRole(this.people, user._id, chosen));
  }

  /**
   * Compares ids and not objects, so each entry with the id of this person is removed.
   */
  private takeOut({ user }: SharedPerson): void {
    this.change(this.people.filter((person) => person.user._id !== user._id));
  }

  /**
   * Role changes and removals both end here. The list is replaced rather than altered, which makes
   * Lit render again, and the event carries the same form of data as saveClicked, so the owner can
   * follow along before anything is saved.
   */
  private change(people: SharedPerson[]): void {
    this.people = people;
    this.emit('userRolesUpdated', sharingOf(people));
  }
}
