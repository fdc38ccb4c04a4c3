/*
 * Shows the tree of the side menu in three uses: a single choice among groups, several choices
 * among hashtags, and calendars whose icons show the selection. Each stands in a box 240px wide.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-side-menu-tree';

/**
 * Six groups, one more than the truncationNumber of 5 in the first example. Their subheadings
 * count down from 12 posts to 7.
 */
const groups = ['Lyon stores', 'Window displays', 'New in the team', 'A group with quite a long name', 'Food', 'Managers'].map(
  (text, index) => ({ text, avatar: { iconText: text }, subheadings: [`${12 - index} posts`] }),
);
/**
 * The colour is picked by position, so a further calendar needs a further colour in the list.
 */
const calendars = ['Missions', 'Events', 'Reminders'].map((text, index) => ({
  text,
  icon: { name: 'circle', color: ['app-color', 'success', 'info'][index] },
}));

export default examples('zux-side-menu-tree', {
  'One of them': () => html`
    <div style="width:240px">
      <zux-side-menu-tree mainTitle="Groups" .subItems=${groups} selectedItemIndex="1" truncationNumber="5"></zux-side-menu-tree>
    </div>
  `,
  'Several of them': () => html`
    <div style="width:240px">
      <zux-side-menu-tree
        mainTitle="Hashtags"
        allowMultiple
        .subItems=${['#summer', '#coffee', '#prices'].map((text, index) => ({ text, badge: { text: 4 - index } }))}
        .bottomActionHandler=${() => {}}
      ></zux-side-menu-tree>
    </div>
  `,
  'With a tick': () => html`
    <div style="width:240px">
      <zux-side-menu-tree
        class="calendars"
        mainTitle="Calendars"
        .subItems=${calendars}
        selectedItemIndex="0"
        useIconAsSelection
      ></zux-side-menu-tree>
    </div>
  `,
});
