/** Shares a post outside the client, and shows who has confirmed that he has read it. */
import { Injectable, inject } from '@angular/core';
import { RequestService } from '@core/data/request.service';
import { HtmlService } from '@core/services/html.service';
import { TranslateService } from '@core/services/translate.service';
import { nativeBridge } from '@core/platform/native-bridge';
import { runtime } from '@core/platform/runtime';
import { DialogService } from '@core/ui/dialog.service';
import { serviceRoutes } from '@contract/routes';
import { getFeedMedia } from '@helpers/feed-media';
import { menuEntry } from '@helpers/actions';
import type { Feed } from '@models/feed.model';
import { oneOf } from '@models/filters';
import type { ExtraCreateAction } from '@shell/dialogs/grid-dialog.options';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';

/**
 * Each entry turns a post's link and text into the address of one network's share page, and gives
 * the label and icon of its button.
 */
interface Network {
  text: string;
  icon: string;
  /**
   * Both arguments go into the address as they are, so the caller has to percent-encode them
   * first. A network that takes only a link ignores `words`.
   */
  address(url: string, words: string): string;
}
const NETWORKS: Network[] = [
  { text: 'SHAREFACEBOOK', icon: 'facebook', address: (url) => `https://www.facebook.com/sharer/sharer.php?u=${url}` },
  { text: 'SHAREWHATSAPP', icon: 'chat', address: (url, words) => `https://api.whatsapp.com/send?text=${words}%20${url}` },
  { text: 'SHARETWITTER', icon: 'twitter', address: (url, words) => `https://twitter.com/intent/tweet?text=${words}&url=${url}` },
  { text: 'SHARELINKEDIN', icon: 'linkedin', address: (url) => `https://www.linkedin.com/sharing/share-offsite/?url=${url}` },
  { text: 'SHARETELEGRAM', icon: 'send', address: (url, words) => `https://t.me/share/url?url=${url}&text=${words}` },
];

/**
 * Builds the link from the origin and path of the current page, so a query or fragment that is
 * open now does not get into it. The id is encoded so that it stays one parameter: "a&b" ends as
 * "id=a%26b".
 */
export const deepLinkOf = ({ _id }: Pick<Feed, '_id'>): string =>
  `${location.origin}${location.pathname}?mode=feed&id=${encodeURIComponent(_id)}`;

@Injectable({ providedIn: 'root' })
export class PostSharing {
  private readonly html = inject(HtmlService);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  private readonly utils = inject(UtilsService);
  private readonly rq = inject(RequestService);

  /**
   * Hands the post to the share dialog of the device where there is one. Otherwise it offers a
   * list of networks, and opens the page of the one that is chosen.
   */
  async socialShareFeed(post: Feed): Promise<void> {
    const { cleaned: text } = await this.html.sanitizeDescription(post.description || post.title || '', true);
    const url = deepLinkOf(post);
    if (runtime.native || 'share' in navigator) {
      const files = getFeedMedia(post).mediaSrc as string[];
      const isShared = await nativeBridge().share.open({ title: this.translate.get('FEEDS'), text, url, files });
      // Only the native app confirms with a toast. A browser that shares ends here, whatever the
      // result was.
      if (!isShared || !runtime.native) return;
      const look = { icon: 'check', iconColor: 'app-color', cssClass: 'app-color', closable: true };
      void this.dialog.toast({ message: 'FEEDSHARED', ...look, closeButtonText: this.translate.get('ZUVEXAOK') });
      return;
    }
    // Encoded once for all networks, so that a text such as "A & B" becomes "A%20%26%20B" and
    // cannot start a new parameter.
    const [link, words] = [url, text].map(encodeURIComponent);
    const open = (address: string): void => void nativeBridge().browser.open(address, '_system');
    const buttons = NETWORKS.map((network) => menuEntry(network.text, network.icon, () => open(network.address(link, words))));
    await this.dialog.actionsheet({ heading: 'SHARE', buttons });
  }

  /** Shows who has confirmed that he has read the post. The others can be reminded. */
  async showFeedReadReceiptsUsers(post: Feed): Promise<void> {
    // Declared outside the `try`, because the rest of the method needs it. Only a failure of the
    // request is reported here; later errors reach the caller.
    let answer: { read: string[]; unread: string[] };
    try {
      const url = serviceRoutes.readers.path.replace(/^api\//, '');
      // A post may have no group, one or a list of them, and the request takes a list: nothing
      // becomes [], "a" becomes ["a"], and a list stays as it is.
      const body = { feedId: post._id, groupIds: [post.group ?? []].flat() };
      answer = (await firstValueFrom(this.rq.post({ url, partialUrl: true, body }))) as typeof answer;
    } catch (error) {
      return void (await this.utils.showGenericError(error));
    }
    // The user in `userRef` counts neither as a reader nor as somebody to remind. If three ids
    // have read the post and his is one of them, the tab and the stored count both say 2.
    const [read, unread] = [answer.read, answer.unread].map((ids) => ids.filter((id) => id !== post.userRef));
    this.utils.feedUpsert$.emit({ item: { _id: post._id, readsCount: read.length } as Feed, updateOnly: true });
    const peopleOf = (ids: string[]) => [[oneOf('_id', ids)]];
    // Uses the ids from the answer above, so whoever reads the post while the dialog is open is
    // still among those reminded.
    const remind = () => this.utils.showReminderNotification({ allUserIds: unread, entity: post, entityType: 'feeds' });
    const tab = (title: string, value: string, ids: string[], extraCreate: ExtraCreateAction[]) => ({
      title: this.translate.get(title),
      value,
      notif: ids.length,
      updateConfig: { filters: peopleOf(ids), extraCreate },
    });
    const toRemind = { text: 'NOTIFY', color: 'app-color', handler: remind, isVisible: () => unread.length > 0 };
    const tabs = [tab('ZUVEXAREAD', 'read', read, []), tab('NOTREAD', 'notread', unread, [toRemind])];
    // The dialog gets the ids of both tabs, but starts with the filter for the readers, which is
    // that of the first tab. Choosing a tab brings its own filter.
    await this.utils.showUsersReadonly({
      title: 'READRECEIPTS',
      userIds: [...read, ...unread],
      filters: peopleOf(read),
      tabs,
      showSearch: false,
      hideTotal: true,
      hideSave: true,
    });
  }
}
