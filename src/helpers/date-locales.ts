/**
 * How languages write dates, by their names in the date library. The client loads them when somebody chooses such a language; those of
 * Britain and France come with it.
 */
export const DATE_LOCALES: Record<string, () => Promise<unknown>> = {
  ar: async () => {
    const { default: arabic } = await import('dayjs/esm/locale/ar');
    // Its own pattern has marks that turn the parts around, as the client's pages run from left to right.
    Object.assign(arabic.formats, { L: 'D/M/YYYY' });
  },
  bg: () => import('dayjs/esm/locale/bg'),
  cs: () => import('dayjs/esm/locale/cs'),
  de: () => import('dayjs/esm/locale/de'),
  el: async () => {
    const { default: greek } = await import('dayjs/esm/locale/el');
    Object.assign(greek, { meridiem: (hour: number) => (hour < 12 ? 'π.μ.' : 'μ.μ.') });
  },
  'en-ca': () => import('dayjs/esm/locale/en-ca'),
  es: () => import('dayjs/esm/locale/es'),
  et: () => import('dayjs/esm/locale/et'),
  he: () => import('dayjs/esm/locale/he'),
  hu: () => import('dayjs/esm/locale/hu'),
  it: () => import('dayjs/esm/locale/it'),
  ja: () => import('dayjs/esm/locale/ja'),
  ko: () => import('dayjs/esm/locale/ko'),
  nl: () => import('dayjs/esm/locale/nl'),
  pl: () => import('dayjs/esm/locale/pl'),
  pt: () => import('dayjs/esm/locale/pt'),
  'pt-br': () => import('dayjs/esm/locale/pt-br'),
  ro: () => import('dayjs/esm/locale/ro'),
  ru: () => import('dayjs/esm/locale/ru'),
  sk: () => import('dayjs/esm/locale/sk'),
  sl: () => import('dayjs/esm/locale/sl'),
  th: () => import('dayjs/esm/locale/th'),
  tr: () => import('dayjs/esm/locale/tr'),
  uk: () => import('dayjs/esm/locale/uk'),
  'zh-cn': () => import('dayjs/esm/locale/zh-cn'),
  'zh-hk': () => import('dayjs/esm/locale/zh-hk'),
  'zh-tw': () => import('dayjs/esm/locale/zh-tw'),
};
