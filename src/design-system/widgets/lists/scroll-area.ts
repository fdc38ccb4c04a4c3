/** Finds the area in which an element scrolls. */
import type { ZuxIonScroll } from '../../foundation/components/zux-ion-scroll';
import { closestElement } from '@helpers/dom';
import type { ZuxIonContent } from '../zux-ion-content';

/** The scroll area around an element, or that of the page's content. */
export async function scrollAreaOf(element: Element): Promise<HTMLElement | undefined> {
  const around = closestElement<ZuxIonScroll | ZuxIonContent>(element, 'zux-ion-scroll,zux-ion-content');
  return around && 'getScrollElement' in around ? around.getScrollElement() : (around ?? undefined);
}
