/** The kit that moves the slides. It loads with the first of them. */
import Swiper from 'swiper';
import { Autoplay, FreeMode, Pagination, Scrollbar, Zoom } from 'swiper/modules';
import type { SwiperOptions } from 'swiper/types';

export type { Swiper, SwiperOptions };

export const startSlides = (container: HTMLElement, options: SwiperOptions): Swiper =>
  new Swiper(container, {
    modules: [Autoplay, FreeMode, Pagination, Scrollbar, Zoom],
    // It finds the slides in the element around the container.
    swiperElementNodeName: 'zux-ion-slides',
    // Slides are slotted: a finger on them is not inside the wrapper.
    touchEventsTarget: 'container',
    ...options,
  });
