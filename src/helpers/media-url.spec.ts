/*
 * Checks the addresses that are built for media, the token for secured files, and how files and
 * chat messages are classified. The first group fixes the pixel ratio of the window at 2, and the
 * second puts an element with a session and a configuration into the document; both undo this
 * afterwards, as the window and the document are shared. The remaining tables need no such state.
 */
import { chatMessageMediaType, isMediaMessage } from './chat-media';
import {
  fileIconFromExtension,
  getFileExtension,
  isDocumentFile,
  isImageFile,
  mimeTypeFromExtension,
  replaceFileExtension,
} from './file-types';
import type { HostBridge } from './host-bridge';
import { isCloudinaryUrl } from './media-hosts';
import { ImageUrlBuilder, annotatedImageUrl, imageUrlOptions } from './media-url';
import { secureUrlsInText, securedDocumentUrl } from './secured-media';

/**
 * The builder changes an address only below a configured media base, so the expected results need
 * settings that name this origin.
 */
const MEDIA = `${location.origin}/cloudinary/t1/upload/`;
/**
 * The whole descriptor is kept, not just the number, so that the property works as before once it
 * is put back.
 */
const ratio = Object.getOwnPropertyDescriptor(window, 'devicePixelRatio')!;

describe('media addresses', () => {
  beforeEach(() => Object.defineProperty(window, 'devicePixelRatio', { value: 2, configurable: true }));
  afterEach(() => Object.defineProperty(window, 'devicePixelRatio', ratio));

  // Steps appear in the order in which their slots were first set. With trackFaces, crop is set to
  // "faces" and later to "fill", so "c_fill" stands before the zoom. A width of 100 becomes 200 by
  // the pixel ratio, but a video keeps its 1280. A gradient is a segment of its own and makes the
  // ending "jpg".
  it.each([
    ['a.png', { width: 100, height: 50 }, 'w_200,h_100,c_fill,q_auto:best,f_auto/a.png'],
    ['a.png', { width: 100, jpg: true, fit: true }, 'w_200,c_fit,q_auto:best,f_jpg/a.jpg'],
    ['a.png', { gradient: true }, 'c_fill,q_auto:best/e_gradient_fade,y_-0.99,b_rgb:444444/a.jpg'],
    ['a.mov?v=1.2', { width: 1280, isVideoParam: true }, 'w_1280,f_mp4/a.mp4?v=1.2'],
    ['a.png', { trackFaces: true, brightness: -30 }, 'c_fill,z_0.7,e_brightness:30,q_auto:best,f_auto/a.png'],
    ['a', { jpg: true }, 'c_fill,q_auto:best,f_jpg/a.jpg'],
  ])('asks for %s with %o', (name, options, expected) => {
    expect(imageUrlOptions(MEDIA + name, options)).toBe(MEDIA + expected);
  });

  it('leaves other addresses alone', () => {
    const others = ['blob:http://a.example/1', 'https://a.example/cloudinary/upload/a.mov', 'assets/a.png', ''];
    expect(others.map((url) => imageUrlOptions(url, { width: 5, isVideoParam: true }))).toEqual(others);
    // A gain of 0 adds no step, and without steps nothing is inserted after "upload/".
    expect(new ImageUrlBuilder(`${MEDIA}a.png`).quelm(0).getUrl()).toBe(`${MEDIA}a.png`);
  });

  it('sizes stock pictures by their query', () => {
    // The builder stores 300 * 2 = 600 and divides it by the pixel ratio of 2 again, so "w" is 300
    // and "dpr" carries the factor.
    const url = new ImageUrlBuilder('https://images.unsplash.com/a?w=9&q=1').width(300, 2).getUrl();
    expect(url).toBe('https://images.unsplash.com/a?w=300&q=1&dpr=2');
  });

  it('lays a drawing over its photo', () => {
    expect(annotatedImageUrl(`${MEDIA}a.jpg`, { edit: `${MEDIA}drawing1.png` })).toBe(
      `${MEDIA}l_drawing1,w_1.0,h_1.0,fl_relative,c_fill/a.jpg`,
    );
  });
});

describe('secured files', () => {
  const root = document.createElement('zux-app') as HTMLElement & HostBridge;
  beforeAll(() => {
    root.getSession = () => ({ tenant: { securedDoc: true }, cookie: '__cld_token__=exp=1~hmac=2;domain=.a.example' });
    // isCloudinaryUrl asks for this at each call, while the addresses from the settings are read
    // once, when the module loads.
    root.getConfig = () => ({ serverUrl: 'https://custom.example/' });
    document.body.append(root);
  });
  afterAll(() => root.remove());

  it('gives the token to the media host only', () => {
    const url = 'https://custom.example/cloudinary/t1/upload/50%25%20a%23.pdf';
    const open = (address: string) => securedDocumentUrl(address, { forceCookieUrlParam: true });
    // "%20" is decoded, but "%25" and "%23" stay: a bare "#" would begin the fragment, and the
    // token after it would never reach the server. Of the cookie, only the part before ";" is
    // used.
    expect(open(url)).toBe('https://custom.example/cloudinary/t1/upload/50%25 a%23.pdf?__cld_token__=exp=1~hmac=2');
    expect(securedDocumentUrl(url)).toBe(url);
    // The known host stands in the query of the first address and at the start of a longer host in
    // the second, so a search in the text would accept both.
    for (const foreign of [
      'https://evil.example/?custom.example/cloudinary/',
      'https://custom.example.evil.example/cloudinary/a',
      'no url',
    ]) {
      expect([open(foreign), isCloudinaryUrl(foreign)]).toEqual([foreign, false]);
    }
  });

  it('leaves a text as it is where the browser sends the token', () => {
    expect(secureUrlsInText(`<img src="${MEDIA}a.png">`)).toBe(`<img src="${MEDIA}a.png">`);
  });
});

describe('kinds of files', () => {
  // The type goes before the name: "image/PNG" wins over "x.pdf". Dots in the host, folders, query
  // or fragment of an address don't begin an ending.
  it.each([
    [{ type: 'image/PNG', name: 'x.pdf' }, 'png', 'image', 'image/png'],
    ['report.PDF', 'pdf', 'file-pdf', 'application/pdf'],
    ['https://a.example/b.v2/clip.MOV?x=a.png#1', 'MOV', 'play', 'video/mp4'],
    [{ mimeType: 'wiki', name: 'Guide' }, 'wiki', 'badge-book', 'application/octet-stream'],
    [{ _downloadURL: 'https://a.example/table.csv' }, 'csv', 'file-excel', 'text/csv'],
    ['notes', 'notes', 'attach-file', 'application/octet-stream'],
    [null, '', 'attach-file', 'application/octet-stream'],
  ])('knows %o', (file, extension, icon, type) => {
    expect([getFileExtension(file), fileIconFromExtension(file), mimeTypeFromExtension(file)]).toEqual([extension, icon, type]);
  });

  it('looks at the name where the type says nothing', () => {
    expect(isImageFile({ type: 'photo', _downloadURL: 'https://a.example/a.jpg' })).toBe(true);
    expect(isDocumentFile(new File([], 'a.docx', { type: 'application/octet-stream' }))).toBe(true);
    expect(isImageFile('data:image/webp;base64,AA==')).toBe(true);
  });

  it('changes endings, not hosts or queries', () => {
    expect(['https://a.example/b?x=1.2', 'a.b/c.mov#t'].map((url) => replaceFileExtension(url, 'jpg'))).toEqual([
      'https://a.example/b.jpg?x=1.2',
      'a.b/c.jpg#t',
    ]);
  });
});

// An address alone makes a message media, but a file name within a sentence doesn't. "Info: see
// prices.pdf" even parses as a URL, with "info:" as its scheme.
it.each([
  [{ type: 'chat', payload: '<ionic-chat-image src="https://a.example/a.png" ></ionic-chat-image>' }, 'photo', true],
  [{ type: 'video', payload: 'https://a.example/a.png' }, 'video', true],
  [{ message: 'https://a.example/a.pdf' }, 'document', true],
  [{ message: 'Please read manual.pdf' }, 'text', false],
  [{ message: 'Info: see prices.pdf' }, 'text', false],
  [{ type: 'notification' }, 'notification', false],
])('tells what the message %o holds', (message, type, isMedia) => {
  expect([chatMessageMediaType(message), isMediaMessage(message)]).toEqual([type, isMedia]);
});
