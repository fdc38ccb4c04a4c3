/**
 * An article of the wiki within a form or a post. A tap opens it.
 *
 * @fires fetchCustomData
 */
import type { Watchers } from '@design-system/foundation/zux-element';
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { missingContent } from '@design-system/foundation/fields/missing-content';
import { ZuxField } from '@design-system/foundation/fields/zux-field';
import { readAppType, sendHostRequest } from '@helpers/host-bridge';
import { openLink } from '@helpers/open-link';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import '@design-system/cards/zux-entity';

interface Article {
  _id?: string;
}

/**
 * The field holds a reference and asks the form for the article with `fetchCustomData`; the form
 * answers through `setData`, which also sets the answer. From then on the article can be drawn and
 * opened.
 */
@customElement('zux-form-wiki')
export class ZuxFormWikiComponent extends ZuxField<boolean> {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
      }
      .wiki-entity {
        display: block;
        cursor: pointer;
      }
    `,
  ];
  /**
   * Keeps the watchers of the base class, which a plain assignment would replace.
   */
  static override watchers: Watchers<ZuxFormWikiComponent> = { ...ZuxField.watchers, wikiRef: (wiki) => wiki.loadArticle() };

  /**
   * Undefined while nothing has arrived, null once it is known that there is no article.
   * `renderEditable` draws nothing for the first and a notice for the second.
   */
  @property({ attribute: false }) wiki?: Article | null;
  @property() wikiRef?: string;
  /** The mission with the form in which the article stands. */
  @property() missionRef?: string;
  @property() feedRef?: string;
  @property({ type: Boolean }) isLesson = false;
  readonly answersItself = true;

  /** The form calls this with the article that it has loaded. */
  async setData(wiki?: Article | null): Promise<void> {
    this.wiki = wiki ?? null;
    this.emit('contentMissing', !wiki);
    // Receiving the article is already the answer; it does not have to be opened.
    if (wiki) await this.setValue(true);
  }

  protected override componentWillLoad(): void {
    void super.componentWillLoad();
    this.loadArticle();
  }

  protected loadArticle(): void {
    // With neither a reference nor an article there is nothing to wait for, so the notice is shown
    // at once. An article whose `_id` equals `wikiRef` is not requested again; if `wikiRef`
    // changes from 5 to 6 while article 5 is there, 6 is requested.
    if (!this.wikiRef && !this.wiki) void this.setData(null);
    else if (this.wikiRef && this.wiki?._id !== this.wikiRef) this.emit('fetchCustomData', this.wikiRef);
  }

  /** An article needs no answer, so the field is always right. */
  validate = async (): Promise<boolean> => {
    // The event is sent only when the state changes, so repeated checks by the form stay silent.
    if (this.validity !== true) {
      this.validity = true;
      this.emit('validityChanged', true);
    }
    return true;
  };

  private open(): void {
    const { wikiRef, missionRef, feedRef } = this;
    // The reference stands in until the article brings its own id.
    const id = this.wiki?._id ?? wikiRef;
    if (!this.isLesson && readAppType() === 'tolvarin') {
      if (!id) return;
      // Here the article opens through a link to the same origin. For article 7 in mission 3 the
      // query becomes ?mode=wiki&id=7&originEntityType=mission&originEntityId=3.
      const link = new URL(location.origin);
      link.search = new URLSearchParams({ mode: 'wiki', id }).toString();
      // A mission takes precedence over a feed; with neither, the link has no origin.
      const origin = missionRef ? ['mission', missionRef] : feedRef ? ['feed', feedRef] : undefined;
      if (origin) link.search += `&${new URLSearchParams({ originEntityType: origin[0], originEntityId: origin[1] }).toString()}`;
      openLink(link.href, '_system');
      return;
    }
    const targets = { wikis: id, missions: missionRef, feeds: feedRef };
    // Entries keep the order in which they are written, so the first known target wins: the
    // article, then the mission, then the feed. With none of them the tap does nothing.
    const [entityType, entityId] = Object.entries(targets).find(([, target]) => target) ?? [];
    if (entityId) void sendHostRequest({ type: 'show-entity-by-id', params: { entityType, entityId } });
  }

  protected override renderReadonly() {
    return this.renderEditable();
  }

  /**
   * The card acts as a link without being one, so it takes the focus through `tabindex` and
   * handles the Enter key itself.
   */
  protected override renderEditable() {
    if (!this.wiki) return this.wiki === null ? missingContent() : nothing;
    return html`
      <zux-entity
        class="wiki-entity input-container"
        role="link"
        tabindex="0"
        readonly
        displayType="card-list"
        entityType="questions"
        .item=${this.wiki}
        @click=${() => this.open()}
        @keydown=${(event: KeyboardEvent) => event.key === 'Enter' && this.open()}
      ></zux-entity>
    `;
  }
}
