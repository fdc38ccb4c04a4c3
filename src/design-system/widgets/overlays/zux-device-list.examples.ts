/*
 * Shows the device list with the second entry of `deviceFrameList` as the selected device, so its
 * radio button starts out checked.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import { deviceFrameList } from '@helpers/device-frames';
import './zux-device-list';

export default examples('zux-device-list', {
  'The devices of a preview': () => html`
    <zux-device-list .selectedDevice=${deviceFrameList[1]}></zux-device-list>
  `,
});
