/** Makes addresses of pictures and videos, which the media host resizes, crops and converts for the place where they are shown. */
import { fileNameOfUrl, replaceFileExtension } from './file-types';
import { secureAddresses } from './links';
import { convertLocalFileUrl, isCloudinaryUrl, isResizableImageUrl, needsLocalFileConversion } from './media-hosts';

const UPLOAD = 'upload/';

/** A step after the other transformations; it becomes a part of the address. */
export interface ImageLayer {
  toString(): string;
}

/** Fades the picture into a colour. */
export class GradientFadeLayer implements ImageLayer {
  constructor(
    private readonly axis?: 'x' | 'y',
    private readonly direction?: number,
    private readonly backgroundColor?: string,
  ) {}

  toString(): string {
    const { axis, direction, backgroundColor } = this;
    return ['e_gradient_fade', axis && `${axis}_${direction}`, backgroundColor && `b_rgb:${backgroundColor}`]
      .filter(Boolean)
      .join();
  }
}

/** Collects the transformations of a file. A step that is set twice keeps its place. Addresses on other hosts stay unchanged. */
export class ImageUrlBuilder {
  readonly baseLayer = new Map<string, string>();
  readonly layers: ImageLayer[] = [];
  protocol?: string;

  constructor(public src: string) {}

  width(width: number, factor = 1): this {
    return this.set('width', `w_${Math.trunc(width * factor)}`);
  }
  height(height: number, factor = 1): this {
    return this.set('height', `h_${Math.trunc(height * factor)}`);
  }
  blur(strength: number): this {
    return this.set('blur', `e_blur:${strength}`);
  }
  opacity(percent: number): this {
    return this.set('opacity', `o_${percent}`);
  }
  gravity(place: string): this {
    return this.set('gravityFace', `g_${place}`);
  }
  zoom(factor: number): this {
    return this.set('zoom', `z_${factor}`);
  }
  /** Where the video begins, in seconds. */
  startAt(offset: number | string): this {
    return this.set('startAt', `so_${offset}`);
  }
  /** Makes the sound louder. */
  quelm(gain: number): this {
    return gain > 0 ? this.set('volume', `e_volume:${gain}`) : this;
  }
  brightness(change: number): this {
    return this.set('brightness', `e_brightness:${Math.abs(change)}`);
  }
  crop(mode = 'fill'): this {
    return this.set('crop', `c_${mode}`);
  }
  aspectRatio(width: number, height: number): this {
    return this.set('aspectRatio', `ar_${width}:${height}`);
  }
  quality(level: string): this {
    return this.set('quality', `q_auto:${level}`);
  }
  videoCodec(codec = 'auto'): this {
    return this.set('videoCodec', `vc_${codec}`);
  }
  flag(name: string): this {
    return this.set('flag', `fl_${name}`);
  }
  format(format: string): this {
    if (format !== 'auto' && isCloudinaryUrl(this.src)) this.src = replaceFileExtension(this.src, format);
    return this.set('format', `f_${format}`);
  }

  setProtocol(protocol: string): this {
    this.protocol = protocol;
    return this;
  }

  addLayer(layer: ImageLayer): this {
    this.layers.push(layer);
    return this;
  }

  getUrl(): string {
    const { src } = this;
    if (!src || src.startsWith('blob:')) return src;
    if (src.includes('file:') && needsLocalFileConversion()) return convertLocalFileUrl(src);
    if (isResizableImageUrl(src)) return this.resizedByQuery();
    if (!isCloudinaryUrl(src)) return src;
    const url = this.protocol ? src.replace('http:', this.protocol) : src;
    const segments = [[...this.baseLayer.values()].join(), ...this.layers.map(String)].filter(Boolean);
    const sized = insertAfterUpload(url, segments);
    return this.layers.length ? replaceFileExtension(sized, 'jpg') : sized;
  }

  private resizedByQuery(): string {
    const width = this.baseLayer.get('width');
    if (!width) return this.src;
    const url = new URL(this.src);
    const ratio = pixelRatio();
    url.searchParams.set('w', String(Math.round(Number(width.slice(2)) / ratio)));
    url.searchParams.set('dpr', String(ratio));
    return url.href;
  }

  private set(slot: string, component: string): this {
    this.baseLayer.set(slot, component);
    return this;
  }
}

const pixelRatio = (): number => window.devicePixelRatio || 1;

function insertAfterUpload(url: string, segments: string[]): string {
  const place = url.indexOf(UPLOAD);
  if (place < 1 || !segments.length) return url;
  const start = place + UPLOAD.length;
  return `${url.slice(0, start)}${segments.join('/')}/${url.slice(start)}`;
}

export interface ImageUrlOptions {
  /** The width on the screen, in CSS pixels. */
  width?: number;
  height?: number;
  quality?: string;
  isVideoParam?: boolean;
  /** Uses the size as it is, also on screens with a high resolution. */
  noRatio?: boolean;
  gradient?: boolean;
  opacity?: number;
  blur?: number;
  brightness?: number;
  trackFaces?: boolean;
  /** How the picture fits into its box: "fill", unless one of these is set. */
  pad?: boolean;
  fit?: boolean;
  jpg?: boolean;
}

/** The address of a picture or video for the place where it is shown; a value that is no text comes back unchanged. */
export function imageUrlOptions<T>(url: T, options?: ImageUrlOptions): T extends string ? string : T;
export function imageUrlOptions(url: unknown, options: ImageUrlOptions = {}): unknown {
  if (typeof url !== 'string') return url;
  if (url.includes('file:') && needsLocalFileConversion()) return convertLocalFileUrl(url);
  const { width, height, quality, isVideoParam, noRatio, gradient, opacity, blur, brightness, trackFaces, pad, fit, jpg } =
    options;
  const factor = isVideoParam || noRatio ? 1 : pixelRatio();
  const builder = new ImageUrlBuilder(url);
  if (secureAddresses(url) !== url) builder.setProtocol('https:');
  if (gradient) builder.addLayer(new GradientFadeLayer('y', -0.99, '444444'));
  if (width) builder.width(width, factor);
  if (height) builder.height(height, factor);
  if (blur) builder.blur(blur);
  if (opacity) builder.opacity(opacity);
  if (trackFaces) builder.crop('faces').zoom(0.7);
  if (brightness) builder.brightness(brightness);
  if (isVideoParam) return builder.format('mp4').getUrl();
  builder.crop(pad ? 'pad' : fit ? 'fit' : 'fill').quality(quality || 'best');
  if (!url.endsWith('.svg') && !gradient) builder.format(jpg ? 'jpg' : 'auto');
  return builder.getUrl();
}

/** The address of a still from a video on the media host. */
export function videoPosterUrl(url: string, width?: number, height?: number): string {
  return imageUrlOptions(url, { width, height, jpg: true });
}

/** The address of a photo together with what somebody has drawn on it. */
export function annotatedImageUrl(url: string, extra?: { edit?: string | null } | null): string {
  const drawing = extra?.edit;
  if (!drawing) return url;
  if (drawing.indexOf('cloudinary') > 0) {
    const id = fileNameOfUrl(drawing).replace(/\.[^.]*$/, '');
    return insertAfterUpload(url, [`l_${id},w_1.0,h_1.0,fl_relative,c_fill`]);
  }
  // Older drawings are pictures that include their photo.
  return URL.canParse(drawing) && /(^|\.)storage\.googleapis\.com$/.test(new URL(drawing).host) ? drawing : url;
}

export interface UploadedMedia {
  url: string;
  dimensionData?: { width?: number; height?: number };
  duration?: number;
}

interface MediaRecord {
  url?: string;
  _downloadURL?: string;
  cloudinary?: { width?: number; height?: number; duration?: number };
}

/** The address of a stored file, with the size that was measured when it was uploaded. */
export async function mediaUrlWithDimensions(media: MediaRecord | null | undefined, url = ''): Promise<UploadedMedia> {
  if (!media) return { url };
  const { width, height, duration } = media.cloudinary ?? {};
  return { url: media._downloadURL ?? media.url ?? url, dimensionData: { width, height }, duration };
}
