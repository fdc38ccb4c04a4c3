/** Starts the library that moves the slides. It loads with the first slides. */
import Swiper from 'swiper';
import { Autoplay, FreeMode, Pagination, Scrollbar, Zoom } from 'swiper/modules';
import type { SwiperOptions } from 'swiper/types';

export type { Swiper, SwiperOptions };

export const startSlides = (container: HTMLElement, options: SwiperOptions): Swiper =>
  new Swiper(container, {
    modules: [Autoplay, FreeMode, Pagination, Scrollbar, Zoom],
    // The library looks for the slides in the element around the container.
    swiperElementNodeName: 'zux-ion-slides',
    // The slides stand in a slot, so a finger on them does not touch the library's wrapper.
    touchEventsTarget: 'container',
    ...options,
  });
