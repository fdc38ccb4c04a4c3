/** What the user can do with a photo in a list. The list shows the change. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import type { EntityAction } from '@helpers/actions';
import { escapeMarkup } from '@helpers/escape-markup';
import { copyTextToClipboard } from '@design-system/foundation/overlays/presenters';
import { addressesOf } from '@media/slides/slide-item';
import type { Photo } from '@models/photo.model';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';

type Action = EntityAction<Photo>;

/**
 * What the actions need from a grid. `update` gets the photo as the broker returned it after a
 * change, and `records.onDelete` the photo that the user wants to delete.
 */
export interface PhotoList {
  update(photo: Photo): unknown;
  refresh(): unknown;
  records: { onDelete(photo: Photo): unknown };
}

@Injectable({ providedIn: 'root' })
export class PhotoActions {
  private readonly utils = inject(UtilsService);
  private readonly forms = inject(FormThenSave);
  private readonly broker = inject(BrokerService);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  private readonly session = inject(SessionService);

  /**
   * Builds the menu of a row. `list` and `host` are functions because they are called when an
   * action runs, not when the menu is built. If there is no list by then, a change is still stored
   * and only the update of the row is skipped. Permissions and `mayChange` are applied once, here,
   * while `isVisible` decides for a single photo.
   */
  get(list: () => PhotoList | undefined, host: () => Element | null | undefined, mayChange: boolean): Action[] {
    const { utils } = this;
    // A photo without an author counts as nobody else's, so neither it nor the user's own photos
    // offer a chat.
    const isByOther = ({ userRef }: Photo): boolean => Boolean(userRef) && userRef !== this.session.userId;
    const place = () => host() ?? undefined;
    const action = (
      text: string,
      icon: string,
      handler: (photo: Photo) => unknown,
      isVisible?: (photo: Photo) => boolean,
    ): Action => ({
      icon,
      // Translated whenever the text is asked for, not once when the actions are built.
      text: () => this.translate.get(text),
      forceInMoreMenu: () => true,
      isVisible,
      // Awaiting the handler inside the callback lets utils.attempt see a rejected promise too.
      // The handler's result is dropped.
      handler: (photo) => utils.attempt(async () => void (await handler(photo))),
    });
    // No changes means that nothing is stored, as after sharing without a resulting post.
    // Otherwise the row is updated only once the broker has answered, so a failed change leaves it
    // as it was.
    const change = async (photo: Photo, changes: Partial<Photo> | undefined): Promise<void> => {
      if (!changes) return;
      list()?.update(await firstValueFrom(this.broker.change('photos', changes, photo)));
    };
    return [
      action(
        'VIEWMISSION',
        'mission',
        ({ missionRef }) => utils.showEntityDetailById('missions', missionRef ?? '', null, place()),
        hasMission,
      ),
      action('VIEWUSER', 'user', ({ userRef }) => utils.showEntityDetailById('user', userRef ?? '', null, place()), hasAuthor),
      ...(utils.getPermissions().canChatSingle
        ? [action('CHAT', 'chat', ({ userRef }) => utils.showChatById(userRef ?? '', place()), isByOther)]
        : []),
      ...(mayChange
        ? [
            action(
              'FLAG',
              'flag',
              (photo) => change(photo, { flagged: true }),
              ({ flagged }) => !flagged,
            ),
            action(
              'UNFLAG',
              'flag',
              (photo) => change(photo, { flagged: false }),
              ({ flagged }) => Boolean(flagged),
            ),
            action('ZUVEXATAGS', 'tag', (photo) => this.askForTags(photo, (tags) => change(photo, { tags }))),
          ]
        : []),
      ...(utils.getPermissions().canCreateFeed
        ? [action('SHARE', 'share', async (photo) => change(photo, await this.share(photo)))]
        : []),
      action('COPYTOCLIPBOARD', 'link', (photo) => copyTextToClipboard(addressOf(photo))),
      action('URL', 'external-link', (photo) => this.showLinks('PHOTO', [addressOf(photo), photo.drawings ?? photo.edit])),
      ...(mayChange ? [action('DELETE', 'delete', (photo) => list()?.records.onDelete(photo))] : []),
    ];
  }

  /**
   * Opens the form with the present tags. Answers without tags are saved as an empty list, so
   * clearing the field removes the tags instead of keeping the old ones.
   */
  private askForTags({ tags }: Photo, save: (tags: string[]) => Promise<void>): Promise<unknown> {
    const options = { collectionName: 'PhotoTag', title: 'ZUVEXATAGS', noTenant: true };
    return this.forms.open({ data: { tags }, options }, (answers: Pick<Photo, 'tags'>) => save(answers.tags ?? []));
  }

  /**
   * Returns the change that ties the photo to its post: a post with the _id 'p1' gives { feedRef:
   * 'p1' }. Without a post it returns undefined, which `change` takes as nothing to do.
   */
  private async share(photo: Photo): Promise<Partial<Photo> | undefined> {
    const post = await this.utils.sharePhotoToFeed(photo, photo.missiondescription?.title);
    return post?._id ? { feedRef: post._id } : undefined;
  }

  /** Shows a list of links to web addresses. `text` is the title of each link. */
  showLinks(title: string, addresses: readonly unknown[], text?: string): Promise<unknown> {
    // Callers may pass values that are missing or are not text, such as the drawings of a photo
    // that has none. Only strings beginning with http: or https: become links. If none is left,
    // the dialog opens with an empty body.
    const links = addresses
      .filter((address): address is string => typeof address === 'string' && /^https?:/.test(address))
      .map((address) => {
        // The address becomes part of markup, where a quote could end the attribute early. The
        // escaped form also serves as the label when no `text` is given.
        const url = escapeMarkup(address);
        return `<a href="${url}" target="_blank">${text ? this.translate.get(text) : url}</a>`;
      });
    return this.dialog.alert(title, links.join('<br/>'));
  }
}

const addressOf = (photo: Photo): string => addressesOf(photo)[0];
/**
 * Decides whether VIEWMISSION is visible, whose handler would otherwise ask for a mission with an
 * empty id. hasAuthor does the same for VIEWUSER.
 */
const hasMission = ({ missionRef }: Photo): boolean => Boolean(missionRef);
const hasAuthor = ({ userRef }: Photo): boolean => Boolean(userRef);
