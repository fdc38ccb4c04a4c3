/*
 * Opens the viewer for photos and videos and carries out what people do in it. `showSlidesMedia`
 * creates the viewer with its data and actions, and `follow` turns its events into calls of the
 * methods here. Flags and notes are saved through `attempt`, which offers another try after a
 * failure. Annotating depends on an order: `openNotes` has to run before the editor is used,
 * because it keeps the notes of that moment in `known`, and `saveNotes` needs them to tell the
 * user's changes from those of colleagues. The service is shared, so `known` belongs to the photo
 * opened last.
 */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { orWithoutNetwork } from '@core/data/failures';
import { ProceduresService } from '@core/data/procedures.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { EventTrackingService } from '@core/services/event-tracking.service';
import { Notices } from '@core/services/notices';
import { LogService } from '@core/services/log.service';
import type { Notice } from '@core/services/push.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { DialogService, type ModalOptions } from '@core/ui/dialog.service';
import { type ButtonConfig, type EntityAction, menuEntry } from '@helpers/actions';
import { ChatMessageType } from '@helpers/chat-media';
import { formatDate } from '@helpers/dates';
import { getFileExtension } from '@helpers/file-types';
import { annotatedImageUrl } from '@helpers/media-url';
import { openLink } from '@helpers/open-link';
import { modalAnimationName } from '@helpers/modal-animation';
import { openPhotoEditor } from '@design-system/foundation/overlays/media-viewers';
import type { DismissDetail } from '@design-system/foundation/overlays/overlay';
import { copyTextToClipboard, openActionSheet } from '@design-system/foundation/overlays/presenters';
import { isAnnotated, withoutNotes } from '@helpers/stored-notes';
import { translateStoredText } from '@helpers/text';
import { samePhoto } from '@forms/rules/photo-notes';
import { type SlideMediaItem, addressesOf, isVideoItem, notesOf } from '@media/slides/slide-item';
import type { ZuxSlidesMediaComponent } from '@media/slides/zux-slides-media';
import { firstValueFrom } from 'rxjs';
import { FormThenSave } from '../dialogs/form-then-save';
import { UtilsService } from '../utils/utils.service';
import type { Photo } from '@models/photo.model';

export interface SlidesRecord extends SlideMediaItem {
  _id?: string;
  description?: string;
  missionRef?: string;
  userRef?: string;
  name?: string;
  /** The place of the photo when an answer has several. */
  multiIndex?: number;
}

/**
 * The options of the modal are passed on to the dialog, the others to the viewer. Without them it
 * starts at the first slide, allows flags and does not allow annotations.
 */
export interface SlidesOptions extends Pick<
  ModalOptions,
  'host' | 'cssClass' | 'navigable' | 'isDevice' | 'currentModalContext'
> {
  index?: number;
  items?: SlidesRecord[] | null;
  isReadonly?: boolean;
  canAnnotate?: boolean;
  canFlag?: boolean;
  hideCloseButton?: boolean;
  extraActions?: EntityAction<SlidesRecord>[];
  displayType?: string;
}

/** Shows photos and videos in full size, with actions on them. */
@Injectable({ providedIn: 'root' })
export class SlidesFlows {
  private readonly broker = inject(BrokerService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly dialog = inject(DialogService);
  private readonly log = inject(LogService);
  private readonly procedures = inject(ProceduresService);
  private readonly late = inject(Notices);
  private readonly tracking = inject(EventTrackingService);
  private readonly translate = inject(TranslateService);
  private readonly utils = inject(UtilsService);
  private readonly forms = inject(FormThenSave);
  private readonly session = inject(SessionService);
  /** What was drawn and written on the photo when its editor opened. */
  private known = notesOf({} as SlidesRecord);

  async showSlidesMedia(options: SlidesOptions): Promise<DismissDetail | null> {
    const {
      host,
      cssClass = '',
      index = 0,
      items,
      extraActions = [],
      navigable,
      isDevice,
      currentModalContext,
      ...given
    } = options;
    const isWeb = this.coreConfig.isWeb();
    const isVisitor = this.session.isExternal === true;
    // Has to be awaited before the element is created: it is loaded for its effect of defining
    // `zux-slides-media`, without which `createElement` would give an element with no behaviour.
    await import('@media/slides/zux-slides-media');
    const viewer = document.createElement('zux-slides-media') as ZuxSlidesMediaComponent;
    // On the web the caller's actions come before the standard ones. Elsewhere there is one
    // button, whose menu is put together when it is tapped.
    const actions = isWeb ? [...extraActions, ...this.webActions()] : [this.moreMenu(viewer)];
    // The limits for visitors win over the options: `isReadonly: false` or `canAnnotate: true`
    // from the caller changes nothing for them.
    Object.assign(viewer, {
      // Visitors without an account may see neither the mission nor the colleague.
      items: isVisitor ? items?.map((item) => ({ ...item, missionRef: undefined, userRef: undefined })) : (items ?? []),
      currentSlideIndex: index,
      isReadonly: isVisitor || (given.isReadonly ?? false),
      canAnnotate: !isVisitor && (given.canAnnotate ?? false),
      canFlag: given.canFlag ?? true,
      // The phone's own display has the menu.
      displayType: isWeb ? (given.displayType ?? 'card-media') : undefined,
      hideCloseButton: given.hideCloseButton ?? !!host,
      isLight: !!host,
      secondaryActions: actions,
      // The viewer reads notes through `openNotes` and not through the private `readNotes`, so
      // that `known` is renewed as well. Otherwise saving would compare with the notes of another
      // photo.
      readNotes: (item: SlidesRecord) => this.openNotes(item),
    });
    // For visitors the events of the viewer get no handlers, so nothing is saved or opened from
    // here.
    if (!isVisitor) this.follow(viewer);
    return this.dialog.modal({
      component: viewer,
      cssClass: `${cssClass} ${isWeb && !host ? 'visible-overflow' : ''} `,
      enterAnimation: modalAnimationName('Enter', 'X', true),
      leaveAnimation: modalAnimationName('Leave', 'Y'),
      navigable: navigable ?? isWeb,
      host,
      isDevice,
      currentModalContext,
    });
  }

  /** Flags a photo in a list, or removes the flag. The list is told of the change. */
  async flagPhoto(photo: Photo): Promise<void> {
    const flagged = !photo.flagged;
    // The list shows the new flag before it is saved. If saving fails and the user gives up, the
    // unchanged photo is sent and takes the flag back.
    this.utils.photoUpdated$.emit({ ...photo, flagged });
    if (!(await this.save(photo as SlidesRecord, { flagged }))) this.utils.photoUpdated$.emit(photo);
  }

  async tagPhoto(photo: Photo): Promise<void> {
    const tags = await this.askForTags(photo as SlidesRecord);
    // An empty list is truthy and is passed on, so removing the last tag reaches the list as well.
    // Only null, for no answer, changes nothing.
    if (tags) this.utils.photoUpdated$.emit({ ...photo, tags });
  }

  async annotatePhoto(photo: Photo): Promise<void> {
    const item = photo as SlidesRecord;
    // Comes before the editor for two reasons: the editor starts with the notes as they are stored
    // now, and `known` is set for the comparison in `saveNotes`.
    const known = await this.openNotes(item);
    const notes = await openPhotoEditor<Pick<SlidesRecord, 'drawings' | 'annotations'>>({
      src: addressesOf(item)[0],
      ...notesOf(known),
    });
    // If the editor gives no result, nothing is saved and nobody is notified.
    if (notes) await this.onAnnotate({ ...item, drawings: notes.drawings, annotations: notes.annotations });
  }

  /** The notes as they are now: colleagues may have written some since the photo was read. */
  private async readNotes(item: SlidesRecord): Promise<SlidesRecord> {
    const { _id, missionRef, name } = item;
    // Several photos can share `missionRef` and `name`; `samePhoto` then finds the right one by
    // its place. In other cases the `_id` is the filter. An item with neither `_id` nor
    // `missionRef` cannot be looked up and is returned as it is.
    const customFilter = missionRef && name ? { missionRef, name } : { _id };
    if (!_id && !missionRef) return item;
    const read = this.broker.getAll<SlidesRecord>({ collectionName: 'photos', customFilter, limit: -1, noCount: true });
    const photos = await firstValueFrom(read.pipe(orWithoutNetwork([] as SlidesRecord[])));
    const stored = samePhoto(photos, placeOf(item));
    // Stored notes replace those of the item and are not mixed with them. If the stored photo has
    // none, the item keeps its own.
    return isAnnotated(stored) ? { ...withoutNotes(item), ...notesOf(stored as SlidesRecord) } : item;
  }

  /** Begins to write on a photo, and notes what is written there already. */
  private async openNotes(item: SlidesRecord): Promise<SlidesRecord> {
    const now = await this.readNotes(item);
    this.known = notesOf(now);
    return now;
  }

  /**
   * The handlers change the item from the event in place. The viewer cannot notice that by itself,
   * so they ask it to draw again with `requestUpdate`.
   */
  private follow(viewer: ZuxSlidesMediaComponent): void {
    const on = (name: string, handle: (item: SlidesRecord) => unknown): void =>
      viewer.addEventListener(name, (event) => void handle((event as CustomEvent<SlidesRecord>).detail));
    // `item.flagged` arrives with its new value, which is saved as it is. If that fails for good,
    // the flag is turned back and the viewer is drawn again.
    on('flag', async (item) => {
      if (await this.save(item, { flagged: item.flagged })) return;
      item.flagged = !item.flagged;
      viewer.requestUpdate();
    });
    // The tags last saved for each photo, sent along as the earlier value of the next change. They
    // move on only after a success: after [a] was changed to [a, b], the next change starts from
    // [a, b]; had it failed, it would start from [a].
    const known = new Map(viewer.items.map(({ _id, tags }) => [_id, tags]));
    on('tag', async (item) => {
      // The viewer has a menu of its own for tags; it only reports them here.
      if (viewer.displayType) {
        const { _id, tags } = item;
        if (!_id || !tags) return;
        const saving = this.broker.change('photos', { tags }, { _id, tags: known.get(_id) });
        if (await this.attempt(() => firstValueFrom(saving))) known.set(_id, tags);
        return;
      }
      // Null from the form keeps the tags, while an empty list replaces them.
      item.tags = (await this.askForTags(item)) ?? item.tags;
      viewer.requestUpdate();
    });
    on('annotate', async (item) => {
      await this.onAnnotate(item);
      viewer.requestUpdate();
    });
    on('openMission', (item) => this.openMission(item));
    on('openStore', ({ location }) => this.utils.showEntityDetail('location', location));
    on('userProfile', (item) => this.openUserProfile(item));
  }

  /** Asks for the tags of a photo, saves them and answers them. */
  private askForTags({ _id, tags }: SlidesRecord): Promise<string[] | null> {
    const known = tags ?? [];
    const form = { data: { tags: known }, options: { collectionName: 'PhotoTag', title: 'ZUVEXATAGS' } };
    return this.forms.open(form, async (answers: { tags?: string[] | null }) => {
      const chosen = answers.tags ?? [];
      // Without a record there is nothing to change, so the tags are only answered, and the caller
      // can still show them.
      if (!_id) return chosen;
      // Tags in the broker's answer win over the chosen ones, which serve only if it has none.
      return (await firstValueFrom(this.broker.change('photos', { tags: chosen }, { _id, tags: known }))).tags ?? chosen;
    });
  }

  /**
   * Saves changes of a photo. Answers false after a failure, of which the user was told. The page that has opened a photo
   * without a record saves it itself.
   */
  private save({ _id }: SlidesRecord, changes: Partial<SlidesRecord>): Promise<boolean> {
    // Without an `_id` the work ends without an error, and `attempt` takes that for a success.
    return this.attempt(async () => _id && firstValueFrom(this.broker.upsert('photos', { _id, ...changes })));
  }

  /** Saves drawings and notes. For a photo of a mission they are stored in its answer as well. */
  private saveNotes(item: SlidesRecord): Promise<boolean> {
    // For a second try, too: the first one changes the record.
    const [own, drawn] = [item.annotations ?? [], item.drawings];
    return this.attempt(async () => {
      // What colleagues have written while the editor was open stays.
      const ids = new Set([...this.known.annotations, ...own].map(({ _id }) => _id));
      // Read again with each try, so that a second one also takes in what colleagues have stored
      // in the meantime.
      const stored = notesOf(await this.readNotes(item));
      // Suppose notes 1 and 2 were known, the user removed 2 and wrote 3, and a colleague added 4.
      // Then `own` is 1, 3 and 1, 2, 4 are stored. The ids are 1, 2, 3, so only 4 counts as
      // another's, and 1, 3, 4 are saved. Without the known ids, the removed note 2 would come
      // back.
      const others = stored.annotations.filter(({ _id }) => !ids.has(_id));
      // Writes the joined notes into the item itself, so that the viewer or list that holds it has
      // them, too.
      const { _id, missionRef, name, multiIndex, drawings, annotations } = Object.assign(item, {
        drawings: await this.withDrawing(drawn, stored.drawings),
        annotations: [...own, ...others],
      });
      // Without `missionRef` or `name` there is no answer to update, only the photo's own record.
      // If it has no `_id` either, nothing is stored here and the result is still true.
      if (!missionRef || !name) return _id && firstValueFrom(this.broker.upsert('photos', { _id, drawings, annotations }));
      const notes = { missionRef, name, multiIndex, drawings, annotations };
      // Must come before the call, which sends `notes` as they are after the upload. `notes` is an
      // object of its own, so its `drawings` are copied back to the item afterwards.
      await this.broker.uploadEntityFiles({ entity: notes });
      item.drawings = notes.drawings;
      await firstValueFrom(this.procedures.call('annotatePhoto', { ...notes, ...placeOf(item) }));
      return this.utils.photoUpdated$.emit(item as Photo);
    });
  }

  /** Joins the user's drawing with what a colleague has drawn while the editor was open. */
  private async withDrawing(own: SlidesRecord['drawings'], stored: SlidesRecord['drawings']): Promise<typeof own> {
    // Compares both sides with the drawing X from the opening. If X is still stored, or nothing
    // is, the user's drawing is kept. If the user has left X alone or has no drawing, the
    // colleague's is kept. Only when one has turned X into Y and the other into Z are the two
    // joined.
    const before = this.known.drawings;
    if (!stored || stored === before || stored === own) return own;
    if (!own || own === before) return stored;
    const { joinDrawings } = await import('@media/photo-editor/drawing-layer');
    return joinDrawings(stored, own);
  }

  /** After a failure the user can try again, as a drawing would otherwise be lost. */
  private async attempt(work: () => Promise<unknown>): Promise<boolean> {
    // Each try runs the whole `work` again, including steps that have already succeeded, so it
    // must bear repetition. The loop ends with true after a success and with false when the user
    // declines; errors of `work` are logged and do not reach the caller.
    for (;;) {
      try {
        await work();
        return true;
      } catch (error) {
        this.log.error('A change to a photo is not saved.', error);
        const question = { header: 'NOTSAVED', message: 'PHOTONOTSAVED', acceptText: 'TRYAGAIN', cancelText: 'CANCEL' };
        if (!(await this.dialog.confirm(question))) return false;
      }
    }
  }

  /** Saves the notes on a photo and then notifies the photo's author. */
  private async onAnnotate(item: SlidesRecord): Promise<void> {
    // The notice goes out only for notes that are saved. After a failure that the user has
    // accepted, neither the event nor the notice is sent.
    if (!(await this.saveNotes(item))) return;
    const { _id, missionRef, userRef, name, missiondescription, location } = item;
    this.tracking.trackEvent('photoAnnotate', { _id, missionRef });
    // Without a known author the notes are saved and the event is tracked, but there is nobody to
    // notify.
    if (!userRef) return;
    const names = { mission_name: missiondescription?.title ?? '', store_name: location?.title ?? '' };
    // Whether the author is the one who is writing is not checked here;
    // `excludeSenderFromRecipients` asks for the sender to be left out.
    const notice: Notice = {
      mode: 'notification',
      title: this.translate.get('MISSIONANNOTATED') as string,
      body: this.translate.get('PHOTOANNOTATED', names) as string,
      data: { entityType: 'Mission', entityId: missionRef, name, iconName: 'brush' },
      pendingBadgePath: 'pendingBadges.activity',
      notificationOptions: { ios_badgeType: 'Increase', ios_badgeCount: 1 },
      excludeSenderFromRecipients: true,
    };
    this.late.send({ notice, userIds: [userRef] });
  }

  private webActions(): EntityAction<SlidesRecord>[] {
    // `more` is spread last, so an entry can add a separator or a condition, or replace one of the
    // defaults.
    const action = (text: string, icon: string, handler: (item: SlidesRecord) => unknown, more = {}) => ({
      text: () => this.translate.get(text),
      icon: () => icon,
      forceInMoreMenu: () => true,
      handler,
      ...more,
    });
    const begins = { separator: () => true };
    return [
      action('DOWNLOAD', 'download', (item) => this.download(item), begins),
      action('DOWNLOADANNOTATION', 'download', (item) => this.download(item, true), {
        isVisible: ({ drawings }: SlidesRecord) => !!drawings,
      }),
      action('URL', 'link', (item) => openLink(addressesOf(item)[0])),
      action('COPYTOCLIPBOARD', 'paste', (item) => copyTextToClipboard(addressesOf(item)[0])),
      action('VIEWMISSION', 'mission', (item) => this.openMission(item), { ...begins, isVisible: hasMission }),
      action('VIEWUSER', 'user', (item) => this.openUserProfile(item), { isVisible: hasAuthor }),
      ...(this.utils.getPermissions().canChatSingle
        ? [action('ZUVEXACHAT', 'chat', (item) => this.chat(item), { isVisible: this.isByOther })]
        : []),
    ];
  }

  /** The button that opens all actions for the present photo, on phones. */
  private moreMenu(viewer: ZuxSlidesMediaComponent) {
    // Put together at each tap for the slide at `index`, so the entries fit the photo that is
    // shown. In a read-only viewer, which visitors always have, only the download remains.
    const open = (event: Event, index: number): unknown => {
      const item = viewer.items[index] as SlidesRecord;
      const leads = [
        ...(hasMission(item) ? [menuEntry('OPENMISSION', 'mission', () => this.openMission(item))] : []),
        ...(hasAuthor(item) ? [menuEntry('USERPROFILE', 'user', () => this.openUserProfile(item))] : []),
      ];
      const buttons = [
        ...(viewer.isReadonly ? [] : [...leads, ...this.chatEntries(item)]),
        menuEntry('DOWNLOAD', 'download', () => this.download(item)),
      ];
      return openActionSheet(buttons, '', {}, event.currentTarget as Element);
    };
    return { icon: 'more', text: 'MORE', handler: open };
  }

  /** Entries that send the photo to a colleague or a team, or ask its author about it. */
  private chatEntries(item: SlidesRecord): ButtonConfig[] {
    const { canChat, canChatSingle } = this.utils.getPermissions();
    const [payload] = addressesOf(item);
    const send = (title: string, collectionName: 'channel' | 'channels') =>
      menuEntry(title, 'forward', () =>
        this.utils.showChatCreateAdvance({
          collectionName,
          title,
          payload,
          type: isVideoItem(item) ? ChatMessageType.video : ChatMessageType.photo,
          // The drawings and notes on the photo.
          options: { annotationData: notesOf(item) },
          toastMessage: 'FORWARDSUCCESS',
        }),
      );
    // Forwarding needs an address to send, so without one both entries are missing. The chat with
    // the author needs no address, only the permission and an author other than the user.
    return [
      ...(canChat && payload ? [send('SENDTODIRECTCHAT', 'channel'), send('SENDTOGROUPCHAT', 'channels')] : []),
      ...(canChatSingle && this.isByOther(item) ? [menuEntry('ZUVEXACHAT', 'chat', () => this.chat(item))] : []),
    ];
  }

  private chat({ userRef }: SlidesRecord): unknown {
    return userRef && this.utils.showChatById(userRef);
  }

  /**
   * An arrow function in a field, because `webActions` hands it over as `isVisible` without its
   * object; an ordinary method would lose `this` there.
   */
  private readonly isByOther = ({ userRef }: SlidesRecord): boolean => !!userRef && userRef !== this.session.userId;

  private async download(item: SlidesRecord, withDrawing = false): Promise<void> {
    const { saveFileToDevice } = await import('@design-system/foundation/documents');
    const [address] = addressesOf(item);
    const name = photoName(item);
    const url = withDrawing ? annotatedImageUrl(address, { edit: item.drawings }) : address;
    // The description is the first choice for the file name. The name built from the photo gets
    // the ending of the plain address, also when the drawing is included, and stays undefined if
    // the photo has no store title.
    await saveFileToDevice(url, item.description ?? (name && `${name}.${getFileExtension(address)}`));
  }

  private openMission({ missionRef }: SlidesRecord): unknown {
    return missionRef && this.utils.showEntityDetailById('mission', missionRef);
  }

  private openUserProfile({ userRef }: SlidesRecord): unknown {
    return userRef && this.utils.showEntityDetailById('user', userRef);
  }
}

/** Says whose photo it is: store, campaign, question, its number there, and when. Other media have names of their own. */
function photoName({ location, missiondescription, title, isMulti, multiIndex = 0, date }: SlidesRecord): string | undefined {
  if (!location?.title) return undefined;
  // `multiIndex` starts at 0 and the number in the name at 1, so the index 2 gives '3'. A photo
  // that stands alone gets no number.
  const number = isMulti ? String(multiIndex + 1) : '';
  const time = date ? formatDate(date, 'YYYY-MM-DD HH.mm') : '';
  // Missing parts are removed before joining, so no separators stand side by side. With the store
  // 'North', no campaign, the title 'Shelf', index 1 of several and no date, the parts are
  // 'North', 'Shelf' and '2', joined as 'North - Shelf - 2' if translation leaves them unchanged.
  const texts = [location.title, missiondescription?.title, title, number, time].filter(Boolean);
  return texts.map((text) => translateStoredText(text)).join(' - ');
}

/** A photo that is still on the device has no address yet. */
const placeOf = ({ value, multiIndex }: SlidesRecord) => ({
  multiIndex,
  value: value?.startsWith('http') ? value : undefined,
});
/**
 * Used by the actions on the web and by the menu on phones, so that both apply the same
 * conditions.
 */
const hasMission = ({ missionRef }: SlidesRecord): boolean => !!missionRef;
const hasAuthor = ({ userRef }: SlidesRecord): boolean => !!userRef;
