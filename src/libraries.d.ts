/** Types of libraries that their packages do not offer by themselves. */
import 'dayjs/esm/locale/index.d.ts';
