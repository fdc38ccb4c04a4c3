import type { FilterField, Filters } from '../filters';

/** MIME types that file pickers offer, and the filters that restrict a picker to them. */
export const iconMimeTypes = ['image/x-icon'];
export const svgMimeTypes = ['image/svg+xml'];
export const imageMimeTypes = ['image/png', 'image/jpg', 'image/jpeg', 'image/gif', 'image/bmp', 'image/svg+xml'];
export const videoMimeTypes = ['video/mp4', 'video/3gpp', 'video/mpg', 'video/avi'];

const oneOf = (field: string, value: string[]): FilterField => ({ field, operator: { _id: 'inq' }, value });

export const iconFilters: Filters = [[oneOf('mimeType', iconMimeTypes)]];
export const svgFilters: Filters = [[oneOf('mimeType', svgMimeTypes)]];
export const imageFilters: Filters = [[oneOf('mimeType', imageMimeTypes)]];
export const videoFilters: Filters = [[oneOf('mimeType', videoMimeTypes)]];
/** Pictures that groups use. */
export const groupImageFilters: Filters = [[oneOf('mimeType', imageMimeTypes), oneOf('tags', ['group'])]];
