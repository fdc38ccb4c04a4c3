/** Types that libraries lack. */
declare module 'dayjs/esm/locale/*' {
  const locale: import('dayjs/esm/locale/types').default;
  export default locale;
}
