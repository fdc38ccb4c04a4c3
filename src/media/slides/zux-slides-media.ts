/**
 * Photos and videos over the whole screen, one after the other. On the desktop, the details of each stand beside it. Flags,
 * tags and drawings are reported to the page, which stores them.
 *
 * @fires flag
 * @fires tag
 * @fires annotate
 * @fires slideChanges
 * @fires userProfile
 * @fires openStore
 * @fires openMission
 */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import { hasElement } from '@design-system/element-registry';
import '@design-system/cards/media/zux-card-media';
import { toMediaCardConfig } from '@design-system/cards/entries/media-entry';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/components/zux-loader';
import type { ButtonConfig, EntityAction } from '@helpers/actions';
import { relativeTimeFromNow } from '@helpers/dates';
import { isWebHost } from '@helpers/device';
import { closestElement } from '@helpers/dom';
import { isAnnotated } from '@helpers/stored-notes';
import { capitalizeFirst, translateStoredText, userDisplayName } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { openPhotoEditor } from '@design-system/foundation/overlays/media-viewers';
import type { Overlay } from '@design-system/foundation/overlays/overlay';
import { dismissTopModal, presentToast } from '@design-system/foundation/overlays/presenters';
import type { ZuxIonModal } from '@design-system/foundation/overlays/zux-ion-modal';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/audio/zux-audio-player';
import '@design-system/widgets/slides/zux-ion-slide';
import '@design-system/widgets/slides/zux-ion-slides';
import type { ZuxIonSlides } from '@design-system/widgets/slides/zux-ion-slides';
import '@design-system/widgets/tabs/zux-swipe-container';
import '@design-system/widgets/zux-avatar';
import { openFullscreen } from './open-fullscreen';
import { type SlideMediaItem, addressesOf, isPhotoItem, isVideoItem, notesOf } from './slide-item';
import { TagEditor } from './tag-editor';
import '../players/zux-videoplayer-core';
import { slidesMediaStyles } from './zux-slides-media.styles';
import './zux-photo-view';

/** An action of the page for the slide in front. Actions whose text is a function stand on the card, and get the item. */
interface SlideAction {
  /**
   * The top bar draws "more" when there is none.
   */
  icon?: string;
  /**
   * A key for translateKey and not the shown words; the top bar takes "MORE" when it is missing.
   */
  text?: string;
  /**
   * Asked with the index in front whenever the top bar is drawn, so an action can belong to
   * certain slides. Without it, the action is shown for all.
   */
  isVisible?(index: number): boolean;
  /**
   * Gets the click, which is already kept from travelling further, and the index in front at that
   * moment.
   */
  handler(event: Event, index: number): unknown;
}

/** The viewer has a button of its own for closing. */
const VIDEO_OPTIONS = { modalMode: true, disableHeader: true };

/**
 * Both kinds come in one list, and isItemAction tells them apart.
 */
type Actions = readonly (SlideAction | EntityAction<SlideMediaItem>)[];

/**
 * The items are the page's own objects: flags, tags and notes are written straight into them, and
 * then the changed item is sent with the event. Lit does not notice such writes, so each of them
 * is followed by requestUpdate or by a new array. The index in front is kept here, and the actions
 * in both layouts come from actionsOf.
 */
@customElement('zux-slides-media')
export class ZuxSlidesMediaComponent extends ZuxElement {
  static override styles = [baseStyles, slidesMediaStyles];

  @property({ attribute: false }) items: SlideMediaItem[] = [];
  @property({ type: Number }) currentSlideIndex = 0;
  /**
   * Takes away tagging, flagging and the full screen button. The pen stays, as it depends on
   * canAnnotate.
   */
  @property({ type: Boolean }) isReadonly = false;
  @property({ type: Boolean }) canAnnotate = false;
  /**
   * Set as a property, since a boolean attribute can't turn off what is on by default. It counts
   * only with displayType; without that, flagging is offered even when this is false.
   */
  @property({ attribute: false }) canFlag = true;
  @property({ attribute: false }) secondaryActions?: Actions = [];
  /** With "card-media", the details of each item stand beside it. */
  @property({ reflect: true }) displayType?: string;
  @property({ type: Boolean, reflect: true }) isLight = false;
  @property({ type: Boolean }) hideCloseButton = false;
  /**
   * Without displayType, decides whether the footer stands below the picture. The card layout does
   * not ask for it.
   */
  @property({ attribute: false }) showBottomContainer = true;
  /** The modal around the element is still being opened. */
  @property({ type: Boolean }) waitForModalLoaded = false;

  /** Answers the photo with its present notes, before somebody writes on it. */
  @property({ attribute: false }) readNotes?: (item: SlideMediaItem) => Promise<SlideMediaItem>;

  /**
   * The slide in front. It starts at currentSlideIndex and then follows the slider, and the
   * property is not written back.
   */
  @state() private index = 0;
  @state() private isZoomed = false;
  /**
   * Belongs to the slide in front, so the editor has to be closed when another one comes.
   */
  @state() private isTagging = false;
  /** Whether the client contains the photo editor, so that people can draw on photos. */
  @state() private hasEditor = false;
  /** An item whose new tags were not reported to the page yet. */
  private tagged?: SlideMediaItem;
  /**
   * Kept as a promise, so that the next flag can wait for a toast that is still being opened and
   * then dismiss it.
   */
  private flagToast?: Promise<Overlay | null>;
  /**
   * Hands over the whole list after a change, which replaces the tags of the item.
   */
  private readonly tagEditor = new TagEditor(this, (tags) => this.setTags(tags));
  @query('zux-ion-slides') private slides?: ZuxIonSlides;

  override connectedCallback(): void {
    super.connectedCallback();
    // A label that the page has set stays.
    this.ariaLabel ??= translateKey('PHOTO', { smart_count: 2 });
    // Until the answer is there, hasEditor is false and no pen is offered. The state then draws
    // the actions again.
    void hasElement('zux-photo-editor').then((has) => (this.hasEditor = has));
  }

  override disconnectedCallback(): void {
    // Tags that were changed but not yet reported would be lost when the viewer is closed in the
    // middle of editing.
    this.endTagging();
    super.disconnectedCallback();
  }

  protected override willUpdate(changed: PropertyValues<this>): void {
    super.willUpdate(changed);
    // Only a new value from the page moves the index; any other update leaves people on the slide
    // they have reached.
    if (changed.has('currentSlideIndex')) this.index = this.currentSlideIndex;
  }

  protected override render() {
    // The slider is not created before the modal is ready. Until then the query for it finds
    // nothing, which is why its calls are optional.
    if (this.waitForModalLoaded) {
      return html`
        <zux-loader size="large"></zux-loader>
      `;
    }
    const hasMany = this.items.length > 1;
    // The slider has its own navigation only with several items, and not within a modal that is
    // navigable itself. Slides further than one from the front stay empty: with index 4 in front,
    // 3, 4 and 5 are filled. They still exist, so the positions in the slider match those in
    // items.
    return html`
      <zux-swipe-container @swipedDown=${this.onSwipedDown}>
        ${this.displayType ? nothing : this.renderTopBar()}
        <zux-ion-slides
          initialSlide=${this.currentSlideIndex}
          ?navigation=${hasMany && !closestElement<ZuxIonModal>(this, 'zux-ion-modal')?.navigable}
          .waitForSlidesLoaded=${false}
          @ionSlideDidChange=${this.onSlideChange}
        >
          ${this.items.map(
            (item, index) => html`
              <zux-ion-slide ?inert=${index !== this.index}>
                ${Math.abs(index - this.index) > 1 ? nothing : this.renderSlide(item, index)}
              </zux-ion-slide>
            `,
          )}
        </zux-ion-slides>
      </zux-swipe-container>
    `;
  }

  private renderSlide(item: SlideMediaItem, index: number) {
    // Both layouts get their picture from renderMedia; they differ in what stands around it.
    if (this.displayType) return this.renderCard(item, index);
    return html`
      <div class="slide">
        <div class="media">${this.renderMedia(item, index)}</div>
        ${this.showBottomContainer ? this.renderBottom(item) : nothing}
      </div>
    `;
  }

  private renderMedia(item: SlideMediaItem, index: number) {
    // A slide shows just the first address of its item. The full screen view opened by
    // showPhotoDetailView shows the others as well.
    const [address = ''] = addressesOf(item);
    // The order decides: videos first, then audio, and whatever is left is drawn as a photo, also
    // an item without a type.
    if (isVideoItem(item)) {
      // A video that is not in front any more stops.
      return html`
        <zux-videoplayer-core
          .videoPlayerCoreParameters=${{ source: index === this.index ? address : '', controls: true, noSwiping: true }}
          .modalOptions=${VIDEO_OPTIONS}
        ></zux-videoplayer-core>
      `;
    }
    if (item.type === 'audio') {
      return html`
        <div class="sound"><zux-audio-player class="dark" .src=${address}></zux-audio-player></div>
      `;
    }
    // The notes are drawn over the photo by the photo view, so the address stays that of the plain
    // picture.
    const { drawings, annotations } = notesOf(item);
    return html`
      <zux-photo-view
        src=${address}
        alt=${translateStoredText(item.title) ?? ''}
        .drawings=${drawings}
        .annotations=${annotations}
        @zoom=${this.onZoom}
      ></zux-photo-view>
    `;
  }

  private renderTopBar() {
    // Filtered at each render, because the answer may change with the slide in front.
    const actions = this.slideActions.filter(({ isVisible }) => !isVisible || isVisible(this.index));
    return html`
      <header ?hidden=${this.isZoomed}>
        <h1>${translateKey('PREVIEW')}</h1>
        ${
          this.hideCloseButton
            ? nothing
            : html`
                <button aria-label=${translateKey('CLOSE')} @click=${() => dismissTopModal(undefined, this)}>
                  <zux-icon name="close"></zux-icon>
                </button>
              `
        }
        ${
          this.items.length > 1
            ? html`
                <span class="place">${this.index + 1} / ${this.items.length}</span>
              `
            : nothing
        }
        <span class="actions">
          ${actions.map(
            ({ icon = 'more', text, handler }) => html`
              <button
                aria-label=${translateKey(text ?? 'MORE')}
                @click=${(event: Event) => {
                  event.stopPropagation();
                  handler(event, this.index);
                }}
              >
                <zux-icon name=${icon}></zux-icon>
              </button>
            `,
          )}
        </span>
      </header>
    `;
  }

  private renderBottom(item: SlideMediaItem) {
    const { user, location, date, tags = [] } = item;
    // Missing and empty titles drop out, so they leave no blank rows: an item with nothing but a
    // fieldTitle gives one row.
    const titles = [item.missiondescription?.title, item.fieldTitle, item.imageTitle].filter(Boolean);
    const actions = this.actionsOf(item).filter(({ icon }) => icon !== 'maximize');
    // With nothing to tell and nothing to do there is no footer, and the photo gets its room. A
    // date or location alone does not bring it back, as both are shown only beside a user.
    if (!user && !titles.length && !tags.length && !actions.length) return nothing;
    return html`
      <footer ?hidden=${this.isZoomed}>
        ${
          user
            ? html`
                <div class="user">
                  <zux-avatar size="medium" .user=${user}></zux-avatar>
                  <span>
                    ${translateKey('ZUVEXABY')}
                    <b>${capitalizeFirst(item.userDisplayname || userDisplayName(user))}</b>
                    ${
                      location?.title
                        ? html`
                            ${translateKey('ZUVEXAAT')}
                            <b>${location.title}</b>
                          `
                        : nothing
                    }
                    ${
                      date
                        ? html`
                            <small>${relativeTimeFromNow(date)}</small>
                          `
                        : nothing
                    }
                  </span>
                </div>
              `
            : nothing
        }
        ${titles.map(
          (title) => html`
            <div>${translateStoredText(title)}</div>
          `,
        )}
        ${
          tags.length
            ? html`
                <div class="words">${tags.map((tag) => `#${translateStoredText(tag)}`).join(' ')}</div>
              `
            : nothing
        }
        <div class="actions">
          ${actions.map(
            ({ icon, text, color, handler }) => html`
              <button aria-label=${text ?? ''} aria-pressed=${color === 'app-color'} @click=${handler}>
                <zux-icon name=${icon ?? ''} color=${color ?? ''}></zux-icon>
              </button>
            `,
          )}
        </div>
      </footer>
    `;
  }

  private renderCard(item: SlideMediaItem, index: number) {
    // Only actions with a function as text go to the card. The others are meant for the top bar,
    // which this layout does not have.
    const actions = (this.secondaryActions ?? []).filter(isItemAction) as EntityAction[];
    // The card's own actions are taken out under another name and bound separately; the rest of
    // the configuration is bound field by field below.
    const { actions: more = [], ...card } = toMediaCardConfig(
      item,
      actions,
      'photos',
      'fullscreen',
      'large',
      undefined,
      this.isReadonly,
    );
    // The neighbours are drawn too, and without this check the one tag editor would appear in up
    // to three cards at once.
    const isFront = index === this.index;
    return html`
      <zux-card-media
        mode="fullscreen"
        size="large"
        .headline=${card.headline}
        .subheading=${card.subheading}
        .userImage=${card.userImage}
        .userFullName=${card.userFullName}
        .location=${card.location}
        .locationImage=${card.locationImage}
        .locationTitle=${card.locationTitle}
        .date=${card.date}
        .validated=${this.isReadonly ? undefined : card.validated}
        .flagged=${Boolean(card.flagged)}
        .annotated=${Boolean(card.annotated)}
        .tags=${card.tags}
        .actions=${more}
        .showCloseButton=${!this.hideCloseButton}
        @userClicked=${() => this.emit('userProfile', item)}
        @headlineClicked=${() => this.emit('openStore', item)}
        @descriptionClicked=${() => this.emit('openMission', item)}
      >
        <div slot="main" class="media">${this.renderMedia(item, index)}</div>
        <div slot="footer" class="tools">
          ${
            this.isTagging && isFront
              ? this.tagEditor.render(item.tags ?? [], () => this.endTagging())
              : this.actionsOf(item).map(
                  ({ icon, text, color, handler }) => html`
                    <button class="tool" aria-pressed=${color === 'app-color'} @click=${handler}>
                      <zux-icon name=${icon ?? ''} color=${color ?? nothing}></zux-icon>
                      ${text}
                    </button>
                  `,
                )
          }
        </div>
      </zux-card-media>
    `;
  }

  /**
   * Used by the top bar, so these actions are shown only without displayType.
   */
  private get slideActions(): SlideAction[] {
    return (this.secondaryActions ?? []).filter((action): action is SlideAction => !isItemAction(action));
  }

  /** The actions for an item. Those that were done, such as flagging, are coloured. */
  private actionsOf(item: SlideMediaItem): ButtonConfig[] {
    const isPhoto = isPhotoItem(item);
    // Drawing needs a photo, the page's permission and an editor in this client; if one of them is
    // missing, there is no pen.
    const canDraw = isPhoto && this.canAnnotate && this.hasEditor;
    // The colour also carries the state: both templates derive aria-pressed from "app-color".
    // Another colour for done actions has to be changed there too, or screen readers no longer
    // hear that they are on.
    const action = (icon: string, text: string, isDone: boolean, handler: () => unknown): ButtonConfig => {
      return { icon, text: translateKey(text), color: isDone ? 'app-color' : undefined, handler };
    };
    const pen = canDraw ? [action('pen', 'ANNOTATE', isAnnotated(item), () => this.annotate(item))] : [];
    if (this.isReadonly) return pen;
    // The order here is the order on the screen. A flagged photo in the card layout of a page that
    // allows flagging and drawing gets maximize, tag, flag in colour, and pen.
    return [
      ...(isPhoto && this.displayType ? [action('maximize', 'FULLSCREEN', false, () => this.showPhotoDetailView(item))] : []),
      action('tag', 'ZUVEXATAG', Boolean(item.tags?.length), () => this.startTagging(item)),
      ...(this.canFlag || !this.displayType
        ? [action('flag', item.flagged ? 'UNFLAG' : 'ZUVEXAFLAG', Boolean(item.flagged), () => this.toggleFlag(item))]
        : []),
      ...pen,
    ];
  }

  private async onSlideChange(event: Event): Promise<void> {
    event.stopPropagation();
    const index = (await this.slides?.getActiveIndex()) ?? 0;
    // The slider may report a change that ends on the same slide. Then the tag editor stays open
    // and the page hears nothing.
    if (index === this.index) return;
    // Comes before the new index, so the page gets the tags of the slide that is left before it
    // hears of the next one.
    this.endTagging();
    this.index = index;
    this.emit('slideChanges', index);
  }

  /** While a picture is enlarged, the finger moves it instead of going to the next one. */
  private onZoom({ detail }: CustomEvent<{ isZoomed: boolean }>): void {
    this.isZoomed = detail.isZoomed;
    // Swiping is locked and released by the same event. The header and the footer hide with the
    // state above.
    void this.slides?.lockSwipes(detail.isZoomed);
  }

  private onSwipedDown(): void {
    // On an enlarged picture a pull downwards is not meant for the viewer, and without a close
    // button the gesture must not close it either.
    if (!this.isZoomed && !this.hideCloseButton) void dismissTopModal(undefined, this);
  }

  private toggleFlag(item: SlideMediaItem, isUndone = false): void {
    // An item that never had a flag counts as not flagged, so the first call sets true.
    item.flagged = !item.flagged;
    this.requestUpdate();
    this.emit('flag', item);
    // The toast belongs to the web. Undoing calls this method again, and isUndone keeps that call
    // from offering another undo.
    if (isWebHost(this) && !isUndone) void this.onShowFlagActionToast(item);
  }

  private async onShowFlagActionToast(item: SlideMediaItem): Promise<void> {
    // Two toasts must not stand over each other: the earlier one is awaited and dismissed before
    // the next is presented. For the first flag there is nothing to wait for.
    const before = await this.flagToast;
    await before?.dismiss();
    this.flagToast = presentToast({
      message: translateKey(item.flagged ? 'YOUHAVEFLAGGEDPHOTO' : 'YOUHAVEUNFLAGGEDPHOTO'),
      icon: 'flag',
      closable: false,
      duration: 3000,
      position: 'top',
      cssClass: 'photo-actions',
      showBackdrop: false,
      extraButtons: [
        {
          text: () => translateKey('ZUVEXAUNDO'),
          handler: (_, toast) => {
            // Flips the flag back and emits "flag" a second time, so the page stores the old state
            // again.
            this.toggleFlag(item, true);
            return toast.dismiss();
          },
        },
        {
          icon: () => 'close',
          text: () => translateKey('CLOSE'),
          cssClass: () => 'button hide-tooltip-text',
          handler: (_, toast) => toast.dismiss(),
        },
      ],
    });
  }

  /** Without the details beside the photo, the page itself edits the tags. */
  private startTagging(item: SlideMediaItem): void {
    if (!this.displayType) return void this.emit('tag', item);
    // The editor takes the place of the tools in the front card until endTagging is called.
    this.isTagging = true;
    this.tagEditor.start();
  }

  /**
   * Shows each change at once, but only remembers the item for the report, so a page gets one
   * "tag" event for a whole round of editing. The index still names the edited item, because a
   * change of slide closes the editor first.
   */
  private setTags(tags: string[]): void {
    const item = this.items[this.index];
    item.tags = tags;
    this.tagged = item;
    this.requestUpdate();
  }

  /**
   * Called when the editor is done, when the slide changes and when the element leaves the page.
   * Clearing tagged makes a second call silent, and closing the editor without a change reports
   * nothing.
   */
  private endTagging(): void {
    this.isTagging = false;
    if (this.tagged) this.emit('tag', this.tagged);
    this.tagged = undefined;
  }

  private async annotate(item: SlideMediaItem): Promise<void> {
    // The editor gets the first address, the same picture that the slide shows. If the page offers
    // readNotes, its answer supplies the notes; without it, or when it answers with nothing, those
    // of the item are used.
    const notes = await openPhotoEditor<Pick<SlideMediaItem, 'drawings' | 'annotations'>>({
      src: addressesOf(item)[0],
      ...notesOf((await this.readNotes?.(item)) ?? item),
    });
    // Without a result the item keeps its notes, and no event is sent.
    if (!notes) return;
    // Written into the item itself even when readNotes answered with another object, since the
    // page and this viewer both hold on to this one.
    Object.assign(item, { drawings: notes.drawings, annotations: notes.annotations });
    // The same items in a new array: the changed identity is what makes Lit draw the notes.
    this.items = [...this.items];
    this.emit('annotate', item);
  }

  /** Shows the photo over the whole screen, together with all others of its mission. */
  private async showPhotoDetailView(item: SlideMediaItem): Promise<void> {
    const { location, title, missionRef } = item;
    // An item without a missionRef is shown alone; otherwise all items without one would count as
    // one mission.
    const items = missionRef ? this.items.filter((other) => other['missionRef'] === missionRef && isPhotoItem(other)) : [item];
    // Each address becomes a picture of its own, and only the first of an item carries its notes,
    // as that is the one people draw on. An item with two addresses followed by one with a single
    // address gives three pictures, and opening the second item starts at index 2.
    const photos = items.flatMap((photo) =>
      addressesOf(photo).map((address, index) => ({ address, photo, notes: index ? {} : notesOf(photo) })),
    );
    // An item without any address is not found in the list, and the -1 for that is raised to 0,
    // the first picture. The location takes the place of the user in the header, with its title as
    // the name.
    await openFullscreen({
      mediaSrc: photos.map(({ address }) => address),
      currentSlideIndex: Math.max(
        0,
        photos.findIndex(({ photo }) => photo === item),
      ),
      fullscreenParams: {
        heading: capitalizeFirst(location?.title ?? ''),
        subheading: translateStoredText(title),
        user: location && { ...location, username: location.title },
        notes: photos.map(({ notes }) => notes),
      },
    });
  }
}

/**
 * An action without a text counts as one for the top bar. The constant may stand below the class
 * because it is called only while rendering, when the module has already run to its end.
 */
const isItemAction = (action: Actions[number]): action is EntityAction<SlideMediaItem> => typeof action.text === 'function';
