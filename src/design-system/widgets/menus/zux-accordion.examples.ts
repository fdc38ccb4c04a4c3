/*
 * Shows the accordion in two set-ups that share the same sections: one that opens a single section
 * at a time, and one with several open, a search and arrows on the left. Each section's title is
 * also the slot name of its body, which ties the two together.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '../../foundation/components/zux-icon';
import './zux-accordion';

const DOWN_UP: [string, string] = ['arrow-down', 'arrow-up'];
const RIGHT_DOWN: [string, string] = ['arrow-right', 'arrow-down'];
const body = (title: string) => html`
  <div slot=${title} style="padding:0 12px 12px;color:var(--ink-soft)">
    What belongs to “${title}” stands here, as long as it likes to be.
    <br />
    It moves what comes below.
  </div>
`;
/**
 * Both examples read this array, so the second one changes copies. There `icon: undefined` comes
 * after the spread and removes each icon, leaving the arrows on the left, and only Conditions gets
 * blurred content.
 */
const sections = [
  { title: 'Questions', subItemCount: 12, initialSelected: true, icon: 'form' },
  { title: 'Conditions', subTitle: 'Who sees what, and when', icon: 'condition', notif: 1234 },
  { title: 'Restrictions for some stores', icon: 'restriction', tagElements: { innerHTML: 'Draft', color: 'light-orange' } },
  {
    title: 'Scoring',
    icon: 'star',
    hasDivider: true,
    actionButtons: [
      {
        icon: 'plus',
        color: 'ink-soft',
        iconSize: 'small',
        fill: 'transparent',
        shape: 'circular',
        size: 'small',
        // Does nothing, as the button is only here to be looked at.
        handler: () => {},
      },
    ],
  },
  { title: 'Preview', icon: 'eye', handler: () => {} },
];
export default examples('zux-accordion', {
  'One open at a time': () => html`
    <zux-accordion .entries=${sections} .iconPairRight=${DOWN_UP}>${sections.map(({ title }) => body(title))}</zux-accordion>
  `,
  'Several, with a line, a search and icons before': () => html`
    <zux-accordion
      .entries=${sections.map((section) => ({ ...section, icon: undefined, blurContent: section.title === 'Conditions' }))}
      .iconPairLeft=${RIGHT_DOWN}
      allowMultipleSelection
      showBottomBorder
      masterSearch
    >
      ${sections.map(({ title }) => body(title))}
    </zux-accordion>
  `,
});
