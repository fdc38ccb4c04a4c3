/**
 * The list of categories over the lower part of the page. The page above it can still be used. The list's code loads when it first opens.
 */
import { presentModal } from '@design-system/foundation/overlays/presenters';
import type { ZuxIonModal } from '@design-system/foundation/overlays/zux-ion-modal';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import '@forms/picking/zux-form-autocomplete-dialog';
import type { ZuxFormAutocompleteDialog } from '@forms/picking/zux-form-autocomplete-dialog';

interface Choice {
  _id: number;
  title: string;
}

let dialog: ZuxFormAutocompleteDialog | undefined;

/** Replaces the entries of the open list. */
export function offer(titles: readonly string[]): void {
  if (dialog) dialog.values = titles.map((title, _id): Choice => ({ _id, title }));
}

/** Lets the user choose. Answers the place of the title in the list; nothing when he closes the list. */
export async function choose(host: HTMLElement, ariaLabel: string, titles: readonly string[]): Promise<number | undefined> {
  if (!document.querySelector('zux-ion-modal-controller')) {
    document.body.append(document.createElement('zux-ion-modal-controller'));
  }
  dialog = document.createElement('zux-form-autocomplete-dialog') as ZuxFormAutocompleteDialog;
  Object.assign(dialog, { multiple: false, displayType: 'card-list', isLocal: true, hideHeader: true, ariaLabel });
  offer(titles);
  host.addEventListener('click', leaveBeside);
  const motions = ['slideYEnterAnimation', 'slideYLeaveAnimation'] as const;
  const answer = await presentModal<Choice>(dialog, null, 'drawer', ...motions, true, false, host);
  return answer?.overlayDismiss ? undefined : answer?.data?._id;
}

/** Closes the list when the user touches the page beside it, which a modal in a part of the page does not do by itself. */
function leaveBeside({ target }: Event): void {
  if (target instanceof Element && target.matches('.overlay'))
    void dialog?.closest<ZuxIonModal>('zux-ion-modal')?.closeModal('backdrop', true);
}
