/** A notification, with the picture of the person or record from which it comes. */
import { html } from 'lit';
import '../foundation/components/zux-icon';
import { wordsOfMarkup } from '../foundation/fields/user-markup';
import { type DateInput, relativeTimeFromNow } from '@helpers/dates';
import { notificationIcon } from '@helpers/notification-icon';
import { translateStoredText } from '@helpers/text';
import type { TextParams } from '@helpers/texts';
import '../widgets/zux-avatar';
import type { EntityView, OtherCard } from './card-view';
import { pictureOf } from './entries/record-parts';

interface Notification {
  title?: string;
  body?: string;
  entityType?: string;
  params?: TextParams;
  scheduledDate?: DateInput;
  _ect?: DateInput;
  isViewedByMe?: boolean;
  data?: {
    customParams?: TextParams;
    replaceContent?: boolean;
    rightMediaSrc?: string;
    sender_photo?: string;
    iconName?: string;
    /** The kind of record that the notice is about. */
    entityType?: string;
    customIcon?: string;
  } | null;
}

export function notificationCard(view: EntityView): OtherCard {
  const item = view.item as Notification;
  const { data } = item;
  const params = item.params ?? data?.customParams;
  const notificationTitle = translateStoredText(item.title ?? '', params);
  const text = translateStoredText(item.body ?? '', params);
  // That of a new post is in the title already.
  const body = notificationTitle.includes(text) ? '' : text;
  const date = item.scheduledDate ?? item._ect;
  const sender = pictureOf(data?.sender_photo);
  return {
    tag: 'zux-card-notification',
    properties: {
      // Markup, such as that of mentions, is reduced to its words.
      body:
        body && data?.replaceContent
          ? html`
              ${wordsOfMarkup(body)}
            `
          : body,
      notificationTitle,
      timeAgo: date ? relativeTimeFromNow(date) : undefined,
      imgSrc: data?.rightMediaSrc,
    },
    classes: item.isViewedByMe ? '' : 'unread',
    content: sender
      ? html`
          <zux-avatar slot="item-left" .imgSrc=${sender}></zux-avatar>
        `
      : html`
          <zux-icon
            slot="item-left"
            size="large"
            color="app-color"
            name=${data?.iconName || data?.customIcon || notificationIcon(item.entityType ?? data?.entityType)}
          ></zux-icon>
        `,
  };
}
