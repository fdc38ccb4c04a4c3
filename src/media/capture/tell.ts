/** Short messages about the field. Each waits for the one before, so that none gets lost. */
import { translateKey } from '@helpers/texts';
import { presentToast } from '@design-system/foundation/overlays/presenters';

interface Telling {
  icon: string;
  color?: string;
  duration?: number;
  button?: { text: string; handler: () => void };
}

const TRIES = 20;

/** `text` is a key, or a text that is complete already. */
export async function tell(text: string, { icon, color = 'app-color', duration = 4000, button }: Telling): Promise<void> {
  for (let tries = 0; tries < TRIES; tries++) {
    const toast = await presentToast({
      message: translateKey(text),
      duration,
      icon,
      iconColor: color,
      cssClass: `${color} header`,
      position: 'top',
      closable: true,
      maxLength: 300,
      ...(button && {
        extraButtons: [
          {
            text: () => button.text,
            handler: (_: unknown, shown: HTMLElement & { dismiss(): Promise<void> }) => {
              void shown.dismiss();
              button.handler();
            },
          },
        ],
      }),
    } as Parameters<typeof presentToast>[0]);
    if (toast) return;
    await new Promise((resolve) => setTimeout(resolve, 250));
  }
}
