/*
 * Shows zux-user-wizard with a header and the tile for adding, and then with the people alone.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-user-wizard';

/**
 * Covers the different marks. The badge '3' announces news, while '0' passes a count of zero
 * without announcing any. Bartholomäus is there as a long name, to be cut off with an ellipsis.
 */
const items = [
  { user: { _id: '1', firstName: 'Léa', lastName: 'Moreau' }, hasLiveVideo: true },
  { user: { _id: '2', firstName: 'Karim', lastName: 'Benali' }, hasStoryToView: true, topRightBadge: '3' },
  { user: { _id: '3', firstName: 'Sofia', lastName: 'Rossi' }, hasViewedStory: true, hasStoryToView: false },
  { user: { _id: '4', firstName: 'Bartholomäus', lastName: 'Weber' }, bottomRightIcon: true, topRightBadge: '0' },
];

export default examples('zux-user-wizard', {
  'Recent stories': () => html`
    <zux-user-wizard titleText="Recent stories" showAllText="Watch all" tag="New" .items=${items}></zux-user-wizard>
  `,
  'Only to look at': () => html`
    <zux-user-wizard .showAdd=${false} .items=${items}></zux-user-wizard>
  `,
});
