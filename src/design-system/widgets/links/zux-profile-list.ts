/** The account page: the user, the companies that an administrator has visited last, and all settings. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../../foundation/components/zux-button';
import '../../foundation/components/zux-icon';
import { dayOf, formatDate } from '@helpers/dates';
import { isWebHost } from '@helpers/device';
import { roleName } from '@helpers/role-name';
import { translateKey } from '@helpers/texts';
import { copyTextToClipboard } from '../../foundation/overlays/presenters';
import { baseStyles } from '../../foundation/theme/base-styles';
import { type Given, type Raising, ZuxElement } from '../../foundation/zux-element';
import '../overlays/zux-collapsible';
import type { ProfileUser } from '../people/zux-user-profile';
import '../zux-avatar';
import '../zux-tag';
import '../zux-truncate';
import './zux-link';
import './zux-links-menu';
import type { LinksMenuItem } from './zux-links-menu';
import { profileListStyles } from './zux-profile-list.styles';

/**
 * What the surrounding page decides about the list. Each part is optional, and a missing one
 * leaves out its piece of the page.
 */
export interface ProfileListConfig {
  user?: ProfileUser;
  /**
   * The titles are compared with a translated text and with each other in `renderLinks`, so they
   * have to arrive already translated.
   */
  links?: { title: string; items: LinksMenuItem[] }[];
  terms?: { title: string; handler: () => unknown };
  /** The button to log out is shown only when this returns `false`. */
  hideLogout?: () => boolean;
  /**
   * Shown as given, without a translation.
   */
  logoutText?: string;
  /** The operator's own pages in social networks. */
  socialPages?: { twitter?: string; linkedin?: string };
}

/**
 * The whole object is handed back in `avatarClicked`, so the listener can find the company by
 * whatever it put there.
 */
export interface RecentTenant {
  _id?: string;
  title?: string;
  imageData?: string;
}

/**
 * Field of the user, icon and, for dates only, a text key. The third entry does two things in
 * `renderField`: it puts a label before the value and makes the value a date. A label on a field
 * that is no date would therefore send its text through the date formatting. The order here is the
 * order on the page.
 */
const FIELDS = [
  ['email', 'email'],
  ['telephone', 'phone'],
  ['role', 'group'],
  ['description', 'comment'],
  ['hiringDate', 'info', 'MEMBERSINCE'],
  ['dateOfBirth', 'luxury-stars', 'BIRTHDAY'],
] as const;
/** The number of tags that are always visible. */
const FIRST_TAGS = 3;

/**
 * Renders up to three parts from top to bottom: the user's card, the recent companies and the
 * menus with the footer. It keeps no state of its own; what the user chooses leaves as an event
 * (`seeAll`, `avatarClicked`, `clicked`, `logout`), except for the terms, whose handler is called
 * directly.
 */
@customElement('zux-profile-list')
export class ZuxProfileList extends ZuxElement {
  static override styles = [baseStyles, profileListStyles];

  @property({ attribute: false }) config?: ProfileListConfig;
  /** A text key. */
  @property() heading?: string;
  @property({ attribute: false }) user?: ProfileUser;
  /** The first rows belong to the account. On the desktop they stay marked, beside the page that they opened. */
  @property({ type: Boolean }) personalView = false;
  /**
   * Leaves out the row with the address, and with it the button that copies it.
   */
  @property({ type: Boolean }) hideEmails = false;
  @property({ attribute: false }) recentItems?: RecentTenant[];
  /**
   * Handed to the menu of each group, but only the one that `personalView` marks shows it.
   */
  @property({ type: Number }) selectedIndex = 0;

  /**
   * An empty list of companies counts as none, so no heading with a zero appears. The links are
   * rendered even without a user or a configuration.
   */
  protected override render() {
    return html`
      ${this.user ? this.renderUser(this.user) : nothing}
      ${this.recentItems?.length ? this.renderTenants(this.recentItems) : nothing} ${this.renderLinks()}
    `;
  }

  /**
   * Empty fields get no row. The place and the tags are handled apart from `FIELDS`, because they
   * are an object and an array and not single values.
   */
  private renderUser(user: ProfileUser) {
    const place = user.location;
    return html`
      <section>
        ${
          isWebHost(this)
            ? html`
                <h2>${translateKey('ACCOUNT')}</h2>
              `
            : nothing
        }
        <div class="card">
          ${FIELDS.map(([field, icon, label]) =>
            user[field] && !(field === 'email' && this.hideEmails) ? this.renderField(field, icon, user[field], label) : nothing,
          )}
          ${
            place?.title
              ? html`
                  <div class="row">
                    <zux-icon name="store" color="dark-to-light"></zux-icon>
                    <span class="value">${place.title}</span>
                  </div>
                `
              : nothing
          }
          ${user.tags?.length ? this.renderTags(user.tags) : nothing}
        </div>
      </section>
    `;
  }

  private renderField(field: string, icon: string, value: string | Date, label?: string) {
    // A label means a date, so `hiringDate` is written day first; a role is turned into its name;
    // the rest is shown as it is. The copy button below copies this same text.
    const text = label ? formatDate(dayOf(value), 'DD/MM/YY') : field === 'role' ? roleName(String(value)) : String(value);
    // `bdi` keeps the direction of the value apart from the text around it, so that a telephone
    // number is not reordered in a page that runs from right to left.
    return html`
      <div class="row">
        <zux-icon name=${icon} color="dark-to-light"></zux-icon>
        ${
          field === 'description'
            ? html`
                <zux-truncate class="value" content=${text} showEllipsisButton></zux-truncate>
              `
            : html`
                <span class="value">
                  ${label ? `${translateKey(label)} ` : ''}
                  <bdi>${text}</bdi>
                </span>
              `
        }
        ${
          field === 'email' || field === 'telephone'
            ? html`
                <button class="copy" aria-label=${translateKey('COPY')} @click=${() => copyTextToClipboard(text)}>
                  <zux-icon name="duplicate" size="small"></zux-icon>
                </button>
              `
            : nothing
        }
      </div>
    `;
  }

  private renderTags(tags: string[]) {
    const row = (some: string[]) =>
      some.map(
        (tag) => html`
          <zux-tag color="stable-light">${tag}</zux-tag>
        `,
      );
    // With five tags, three stand in the title and two in the part that opens. With three or fewer
    // this is empty, and the arrow is left out because there is nothing to open.
    const others = tags.slice(FIRST_TAGS);
    return html`
      <zux-collapsible class="padding" icon="tag" iconColor="dark-to-light" slotHeader .hasArrowIcon=${others.length > 0}>
        <span slot="title" class="tags">${row(tags.slice(0, FIRST_TAGS))}</span>
        <div class="tags others">${row(others)}</div>
      </zux-collapsible>
    `;
  }

  /**
   * The number in the heading is the length of the list that was passed in, and `smart_count` lets
   * the text choose singular or plural by it.
   */
  private renderTenants(tenants: RecentTenant[]) {
    return html`
      <section>
        <header>
          <h2>${tenants.length} ${translateKey('LATESTTENANTS', { smart_count: tenants.length })}</h2>
          <button class="all" @click=${() => this.emit('seeAll')}>${translateKey('SEEALL')}</button>
        </header>
        <div class="strip">
          ${tenants.map(
            (tenant) => html`
              <button @click=${() => this.emit('avatarClicked', tenant)}>
                <zux-avatar frame="square" size="large" icon="company" .imgSrc=${tenant.imageData}></zux-avatar>
                <span>${tenant.title}</span>
              </button>
            `,
          )}
        </div>
      </section>
    `;
  }

  /**
   * Order on the page: the groups for administration, the heading, the other groups, the button to
   * log out, the footer.
   */
  private renderLinks() {
    // The defaults make a missing configuration behave like an empty one: no menus, no button and
    // no footer.
    const { links = [], terms, hideLogout, logoutText } = this.config ?? {};
    // A group belongs to administration only if its title equals this translation exactly, so the
    // title has to come from the same text in the same language.
    const administration = translateKey('ZUVEXAADMIN');
    // Called twice with opposite values, so that each group appears in exactly one of the two
    // places. The number of all groups decides on the titles: two groups both show theirs, even if
    // one stands above the heading and one below. The mark goes to the first group of the
    // configuration, wherever it is drawn. The menu's own `itemClicked` is stopped here, since a
    // marked menu emits the index even without `clickEmitEnabled`; the page hears `clicked`
    // instead.
    const menus = (isAdministration: boolean) =>
      links
        .filter(({ title }) => (title === administration) === isAdministration)
        .map(
          ({ title, items }) => html`
            <section>
              ${
                links.length > 1
                  ? html`
                      <h2>${title}</h2>
                    `
                  : nothing
              }
              <zux-links-menu
                .items=${items.map((item) => this.toldItem(item))}
                .selectedIndex=${this.selectedIndex}
                ?profileSummary=${this.personalView && title === links[0]?.title}
                .clickEmitEnabled=${false}
                @itemClicked=${(event: Event) => event.stopPropagation()}
              ></zux-links-menu>
            </section>
          `,
        );
    // Compared with `false` and not just tested: without a configuration or without `hideLogout`
    // the result is undefined, and the button must then stay away.
    return html`
      ${menus(true)}
      ${
        this.heading
          ? html`
              <h2>${translateKey(this.heading)}</h2>
            `
          : nothing
      }
      ${menus(false)}
      ${
        hideLogout?.() === false
          ? html`
              <button class="logout" @click=${() => this.emit('logout')}>${logoutText}</button>
            `
          : nothing
      }
      ${terms ? this.renderFooter(terms) : nothing}
    `;
  }

  /**
   * The footer exists only where terms are configured, so the links to social networks do not
   * appear without them either.
   */
  private renderFooter({ title, handler }: NonNullable<ProfileListConfig['terms']>) {
    const { twitter, linkedin } = this.config?.socialPages ?? {};
    // No address, no link. The name of the icon is also its spoken label, as the link has no text.
    // `noopener` keeps the page that opens from reaching this one through `window.opener`.
    const page = (icon: string, href?: string) =>
      href
        ? html`
            <zux-link href=${href} target="_blank" rel="noopener">
              <zux-icon name=${icon} color="stable" role="img" aria-label=${icon}></zux-icon>
            </zux-link>
          `
        : nothing;
    return html`
      <footer>
        <button class="terms" @click=${handler}>${title}</button>
        <span>© ZUVEXA ${new Date().getFullYear()}</span>
        <span class="pages">${page('twitter', twitter)} ${page('linkedin', linkedin)}</span>
      </footer>
    `;
  }

  /** The event tells the page which row was chosen, and the page runs the row's handler. */
  private toldItem(item: LinksMenuItem): LinksMenuItem {
    // The copy replaces the handler, but the event carries the original item with its original
    // handler. If it carried the copy, a page that runs the handler would raise `clicked` again,
    // without end. A copy also leaves the configuration of the page unchanged.
    return { ...item, handler: () => this.emit('clicked', item) };
  }
}

/**
 * Types the element by its tag, for example in `querySelector`, along with what two of its events
 * carry.
 */
declare global {
  interface HTMLElementTagNameMap {
    'zux-profile-list': Raising<
      ZuxProfileList,
      {
        avatarClicked?: Given;
        clicked?: LinksMenuItem;
      }
    >;
  }
}
