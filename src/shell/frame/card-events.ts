/** Cards appear in many lists. Their events rise to the document, where the feature to which a card belongs listens. */
import type { GlobalEventDetail } from '@helpers/host-bridge';
import type { UtilsService } from '../utils/utils.service';
import type { FrameHooks } from './frame-hooks';

type Hear = (utils: UtilsService, type: string, params: Record<string, unknown>) => void;

export function cardEvents(target: string, hear: Hear): Required<Pick<FrameHooks, 'prepare' | 'disconnect'>> {
  let stop: (() => void) | undefined;
  return {
    prepare: async (utils) => {
      const onEvent = (event: Event): void => {
        const { type, eventTarget, params } = (event as CustomEvent<GlobalEventDetail>).detail;
        if (eventTarget === target) hear(utils, type, (params ?? {}) as Record<string, unknown>);
      };
      stop?.();
      document.addEventListener('_globalEvent', onEvent);
      stop = () => document.removeEventListener('_globalEvent', onEvent);
    },
    disconnect: () => stop?.(),
  };
}
