/*
 * Shows the SCORM field in two states: not yet opened, and read-only with 85 percent against a
 * minimum of 80.
 */
import { examples } from '@design-system/testing/examples';
import { html } from 'lit';
import './zux-form-scorm';

const scorm = { title: 'Fire safety', scormCloudId: 'fire' };

export default examples('zux-form-scorm', {
  'Before it was opened': () => html`
    <zux-form-scorm .scorm=${scorm}></zux-form-scorm>
  `,
  'With a score that is enough': () => html`
    <zux-form-scorm .scorm=${scorm} .value=${85} .min=${80} readonly></zux-form-scorm>
  `,
});
