/*
 * Shows two action sheets behind buttons, each opened through openActionSheet on a click; the
 * entries have no handler, so choosing one just closes the sheet.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '../components/zux-button';
import { openActionSheet } from './presenters';
import './zux-action-sheet-controller';

/**
 * The icon of the first entry is enough to give the whole sheet its left-aligned layout.
 */
const create = [
  { text: 'Mission', description: 'Ask stores to do something', icon: 'mission' },
  { text: 'News', description: 'Tell them something', icon: 'feed', notif: 3 },
  { text: 'Poll', description: 'Ask for their opinion', icon: 'poll', isBeta: true },
];

export default examples('zux-action-sheet', {
  'With icons': () => html`
    <zux-action-sheet-controller></zux-action-sheet-controller>
    <zux-button @click=${() => openActionSheet(create, undefined, { heading: 'Create' })}>Create</zux-button>
  `,
  // Entries with text alone are centred.
  Plain: () => html`
    <zux-button @click=${() => openActionSheet(['Take a photo', 'Choose a photo'].map((text) => ({ text })))}>Photo</zux-button>
  `,
});
