/** The fields of a post that people see when somebody shares it with them, since they may not be allowed to read the post itself. */
const PASSED_ON = [
  ...['_id', '_ect', 'date', 'startDate', 'title', 'description', 'userRef', 'userLanguage', 'photosSrc', 'videoSrc', 'audioSrc'],
  ...['documentsRef', 'mediaDimension', 'linkPreviews', 'mentions', 'tags'],
];

export const passedOn = <Post extends object>(post: Post): Partial<Post> =>
  Object.fromEntries(Object.entries(post).filter(([name]) => PASSED_ON.includes(name))) as Partial<Post>;
