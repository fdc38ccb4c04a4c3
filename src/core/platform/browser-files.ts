/** The played phone's files, kept in a database of the browser under the addresses that a device would give them. */
import { isFromOthers } from './answers';
import { fileNameAt } from './file-name';
import { KeyValueStore } from './key-value-store';
import type { NativeBridge } from './native-plugins';
import { tellOnlyInMemory } from './page-memory';
import { runtime } from './runtime';

/** Types of files in which the browser runs no scripts. Others would run as a page of the client. */
const SHOWN = /^(application\/pdf|(image|audio|video)\/(?!svg)[\w.-]+)$/;
const ROOT =
  runtime.os === 'ios'
    ? 'file:///var/mobile/Containers/Data/Application/PLAYED-PHONE/Library/'
    : 'file:///storage/emulated/0/Android/data/';

export function browserFiles(): NativeBridge['files'] {
  const store = new KeyValueStore('played-phone-files');
  /** The address under which the page can show each file. */
  const shown = new Map<string, string>();
  const show = (address: string, content: Blob): void => {
    URL.revokeObjectURL(shown.get(address) ?? '');
    shown.set(address, URL.createObjectURL(content));
  };
  const read = async (address: string): Promise<Blob> => {
    const content = await store.get<Blob>(address);
    if (!content) throw new Error('NOT_FOUND_ERR');
    return content;
  };
  const write = async (address: string, content: Blob): Promise<string> => {
    // A copy, as the file on the computer may be deleted before the page has sent it.
    const copy = new Blob([await content.arrayBuffer()], { type: content.type });
    if (!(await store.keep(address, copy))) tellOnlyInMemory();
    show(address, copy);
    return address;
  };
  const fetchFile = async (url: string): Promise<Blob> => {
    const answer = await fetch(url);
    if (!answer.ok || isFromOthers(answer))
      throw Object.assign(new Error(`HTTP error ${answer.status}`), { status: answer.status });
    return answer.blob();
  };
  const showAll = async (): Promise<void> => (await store.open()).iterate((content: Blob, address) => show(address, content));
  if (runtime.native) void showAll().catch(() => undefined);

  return {
    read,
    write,
    size: async (address) => (await read(address)).size,
    folder: (name) => Promise.resolve(`${ROOT}${name}/`),
    copy: async (address, target) => write(target, await read(address)),
    remove(address) {
      shown.delete(address);
      return store.remove(address);
    },
    download: async (url, target) => write(target, await fetchFile(url)),
    async open(address, type) {
      const isShown = SHOWN.test(type);
      const content = URL.createObjectURL(new Blob([await read(address)], { type: isShown ? type : 'application/octet-stream' }));
      if (!isShown) return Object.assign(document.createElement('a'), { href: content, download: fileNameAt(address) }).click();
      const opened = window.open(content, '_blank');
      if (!opened) throw new Error('The browser opens no other page.');
      // A link in a PDF may open a foreign page there, which could send the client's own tab to another address through `opener`.
      opened.opener = null;
    },
    saveToAlbum: async (address, album) => {
      const content = address.startsWith('file:') ? await read(address) : await fetchFile(address);
      return write(`${ROOT}${album}/${address.split('/').at(-1)}`, content);
    },
    displayUrl: (address) => shown.get(address) ?? address,
  };
}
