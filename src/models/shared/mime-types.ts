import { type Filters, oneOf } from '../filters';

/** The MIME types that can be chosen in file pickers, and filters for them. */
export const iconMimeTypes = ['image/x-icon'];
export const svgMimeTypes = ['image/svg+xml'];
export const imageMimeTypes = ['image/png', 'image/jpg', 'image/jpeg', 'image/gif', 'image/bmp', 'image/svg+xml'];
export const videoMimeTypes = ['video/mp4', 'video/3gpp', 'video/mpg', 'video/avi'];

export const iconFilters: Filters = [[oneOf('mimeType', iconMimeTypes)]];
export const svgFilters: Filters = [[oneOf('mimeType', svgMimeTypes)]];
export const imageFilters: Filters = [[oneOf('mimeType', imageMimeTypes)]];
export const videoFilters: Filters = [[oneOf('mimeType', videoMimeTypes)]];
/** Pictures that can be used for groups. */
export const groupImageFilters: Filters = [[oneOf('mimeType', imageMimeTypes), oneOf('tags', ['group'])]];
