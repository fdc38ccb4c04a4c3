/*
 * Shows the composer in four states, each a function that returns a fresh template under its
 * label. Objects are set as properties, with a dot, because an attribute could carry just text.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-input-bar';

const ada = { _id: 'ada', firstName: 'Ada', lastName: 'Martin' };
/**
 * "emoji" is left out, as it adds no button.
 */
const all = { audio: true, video: true, gif: true, gallery: true, camera: true, document: true };

export default examples('zux-input-bar', {
  'As it is': () => html`
    <zux-input-bar></zux-input-bar>
  `,
  'Answering somebody, with all ways to add something': () => html`
    <zux-input-bar
      class="footer"
      actionText="ZUVEXAPOST"
      .advancedOptions=${{ replyToUser: ada }}
      .secondaryActionSettings=${{ allowInput: all }}
    ></zux-input-bar>
  `,
  'Changing a text': () => html`
    <zux-input-bar
      class="footer"
      value="The lamp on the left is on its way"
      .advancedOptions=${{ topIndication: 'EDITINGCOMMENT' }}
    ></zux-input-bar>
  `,
  'With the face of its user': () => html`
    <zux-input-bar .captureIconSettings=${{ avatar: ada }}></zux-input-bar>
  `,
});
