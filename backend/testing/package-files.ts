/** Makes course packages like those of other programs, for specs. */
import { type Zippable, strToU8, zipSync } from 'fflate';

const escaped = (text: string): string => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;');

/** A package with one page for each item. `pages` are their scripts, which talk to the player. */
export function coursePackage(title: string, pages: Record<string, string>, version = '1.2', more: Zippable = {}): Uint8Array {
  const names = Object.keys(pages);
  const manifest = `<?xml version="1.0"?>
<manifest xmlns="http://www.imsproject.org/xsd/imscp_rootv1p1p2" xmlns:adlcp="http://www.adlnet.org/xsd/adlcp_rootv1p2">
  <metadata><schema>ADL SCORM</schema><schemaversion>${version}</schemaversion></metadata>
  <organizations default="all"><organization identifier="all"><title> ${escaped(title)} </title>
    ${names.map((name, at) => `<item identifier="i${at}" identifierref="r${at}"><title>${escaped(name)}</title></item>`).join('')}
  </organization></organizations>
  <resources>${names.map((_, at) => `<resource identifier="r${at}" adlcp:scormtype="sco" href="page${at}.html"/>`).join('')}</resources>
</manifest>`;
  const files = Object.values(pages).map((page, at) => [`page${at}.html`, strToU8(page)] as const);
  return zipSync({ 'imsmanifest.xml': strToU8(manifest), ...Object.fromEntries(files), ...more });
}
