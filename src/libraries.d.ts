/** Types of libraries that their packages do not offer by themselves. */
import '../.generated/element-types.d.ts';
import 'dayjs/esm/locale/index.d.ts';
