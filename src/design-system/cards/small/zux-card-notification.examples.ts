/*
 * Shows two notifications under each other: an unread one with a picture and a short body, and a
 * seen one with a long body and no picture. Both fill the item-left slot with an icon of their
 * own.
 */
import { html } from 'lit';
import { examples } from '../../testing/examples';
import '../../foundation/components/zux-icon';
import './zux-card-notification';

const picture = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 4 3"><path fill="#7577ff" d="M0 0h4v3H0z"/><path fill="#fcae49" d="M0 3 2 1l2 2z"/></svg>')}`;
/**
 * Ends with a space so that the sentences stay apart when the text is repeated three times below.
 */
const LONG =
  'The garland comes with the delivery on Tuesday. Until then the window stays as it is, and nobody has to do anything. ';

/**
 * The unread state is given as a class on the element, the rest as attributes and properties.
 */
export default examples('zux-card-notification', {
  'New, and seen': () => html`
    <div style="display:grid;gap:24px;padding:8px">
      <zux-card-notification
        class="unread"
        notificationTitle="Summer window display"
        body="Margaux has validated your mission."
        timeAgo="3 minutes ago"
        .imgSrc=${picture}
      >
        <zux-icon slot="item-left" name="mission" size="large" color="app-color"></zux-icon>
      </zux-card-notification>
      <zux-card-notification notificationTitle="News" .body=${LONG.repeat(3)} timeAgo="yesterday">
        <zux-icon slot="item-left" name="feed" size="large" color="app-color"></zux-icon>
      </zux-card-notification>
    </div>
  `,
});
