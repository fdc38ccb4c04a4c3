/** Questions and messages of the form creator. */
import { translateKey } from '@helpers/texts';
import { presentToast, showConfirm } from '@design-system/foundation/overlays/presenters';

export const tell = (key: string, duration: number): void =>
  void presentToast({ message: translateKey(key), duration, position: 'top', closable: true, cssClass: 'form-creator' });

/** Asks for confirmation before something is lost. */
export const confirmed = async (message: string, values?: Record<string, unknown>): Promise<boolean> =>
  (await showConfirm(
    translateKey('CONFIRM'),
    [translateKey('ZUVEXANO'), translateKey('ZUVEXAOK')],
    translateKey(message, values),
    'danger',
  )) === true;
