/** Which pages of a mission were shared with whom. */
interface SharedPage {
  _id?: string;
  title?: string;
}

/** A user and the pages that are shared with this user. Older entries know pages only by their titles. */
export type SharedPages = [user: { _id?: string }, pages: (string | SharedPage)[]];

/** Whether a page is among the shared ones. Its title may have been changed or translated since. */
export const isShared = ({ _id, title }: SharedPage, [, pages]: SharedPages): boolean =>
  pages.some((page) => {
    const shared = typeof page === 'string' ? { _id: page, title: page } : page;
    return (shared._id ?? shared.title) === shared.title ? shared.title === title : shared._id === _id;
  });
