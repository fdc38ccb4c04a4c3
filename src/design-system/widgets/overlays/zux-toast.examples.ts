/*
 * Offers toasts to try out. Most examples are buttons that present a toast through the shared
 * presenter when clicked, with options that differ by purpose: a short notice, a message to open,
 * an upload, a call. The last one places the toast element straight into the page, where its class
 * turns it into a bar of actions.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '../../foundation/components/zux-button';
import type { ToastOptions } from '../../foundation/overlays/overlay-options';
import { presentToast } from '../../foundation/overlays/presenters';
import '../../foundation/overlays/zux-ion-toast-controller';
import './zux-toast';

/**
 * The options are spread last, so an example can override the shared position and button text, as
 * the upload does with "Cancel".
 */
const opener = (title: string, options: ToastOptions) => html`
  <zux-button @click=${() => presentToast({ position: 'top', closeButtonText: 'View', ...options })}>${title}</zux-button>
`;
/**
 * Imitates a source of progress with the subscribe and unsubscribe pair that the upload example
 * passes on. Each subscriber gets its own count, which rises by 5 every 300 ms and reaches 100
 * after 6 seconds. It does not stop there: only unsubscribe clears the timer.
 */
const percentages = {
  subscribe(listener: (percentage: number) => void) {
    let percentage = 0;
    const timer = setInterval(() => listener((percentage += 5)), 300);
    return { unsubscribe: () => clearInterval(timer) };
  },
};

export default examples('zux-toast', {
  'What has happened': () => html`
    <zux-ion-toast-controller></zux-ion-toast-controller>
    ${opener('Saved', { message: 'Your answers are saved', icon: 'check', cssClass: 'success', duration: 4000 })}
    ${opener('Failed', { message: 'Two fields need an answer', icon: 'warning', cssClass: 'danger', duration: 4000 })}
  `,
  'Something to go to': () =>
    opener('Message', {
      message: 'Lyon Part-Dieu',
      subMessages: ['The window is done, photos are in the mission.'],
      icon: 'chat',
      closable: true,
      showCloseButton: true,
    }),
  'Work that goes on': () =>
    opener('Upload', { message: 'Sending 12 photos', progressEvent: percentages, showBackdrop: true, closeButtonText: 'Cancel' }),
  'A call': () =>
    opener('Call', {
      message: 'Camille Roux is calling',
      duration: 300_000,
      extraButtons: [
        { text: () => 'Decline', cssClass: () => 'extra-button bg-danger flex light', handler: (_, toast) => toast.dismiss() },
        { text: () => 'Accept', cssClass: () => 'extra-button bg-success flex light', handler: (_, toast) => toast.dismiss() },
      ],
    }),
  'Actions for chosen rows': () => html`
    <zux-toast
      class="global-actions"
      message="stores chosen"
      .count=${3}
      .extraButtons=${['edit', 'share', 'delete'].map((name) => ({ icon: () => name, text: () => name }))}
    ></zux-toast>
  `,
});
