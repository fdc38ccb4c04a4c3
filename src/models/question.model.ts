import { FormFieldType } from '@helpers/field-types';
import { CalculatedField, Field, Model, Searchable } from './decorators';
import { Entity, type StoredFile } from './shared/entity';
import { audienceLanguagePicker, author, picture, recordGroups, tagPicker, timestamp } from './shared/pickers';
import { part, query } from './shared/relations';
import type { User } from './user.model';

const { text, textarea, toggle, number } = FormFieldType;

export const questionFormConditions = {
  isWiki: 'isWiki == 1',
  hasNoPhoto: 'not getAttributeValue("imageData")',
  hasNoVideo: 'not getAttributeValue("videoData")',
  isTranslated: 'enableTranslation == 1',
};
const { isWiki, hasNoPhoto, hasNoVideo, isTranslated } = questionFormConditions;

const authorFields = ['_id', 'firstName', 'lastName', 'username', 'imageData', 'email', 'telephone', 'role'];

/** A question to colleagues, or an article of the wiki. */
@Model({
  className: 'Question',
  collectionName: 'questions',
  icon: 'question',
  ...query(part('user', authorFields), part('document', ['_id', '_downloadURL', '_filename', 'size', 'mimeType'])),
})
export class Question extends Entity {
  @Searchable('Question')
  @Field('Question', { type: text, required: true, filterable: true, sortable: true, icon: 'text-predefined' })
  title?: string;

  @Searchable('Question')
  @Field('Question', { type: textarea, language: 'html', filterable: true, sortable: false, icon: 'text-predefined' })
  description?: string;

  /** A question has either a photo or a video. */
  @Field('Question', { ...picture, title: 'PHOTO', condition: hasNoVideo, secondary: true })
  imageData?: string;

  @Field('Question', {
    type: FormFieldType.video,
    title: 'VIDEO',
    condition: hasNoPhoto,
    allowLibrary: true,
    secondary: true,
    filterable: false,
    sortable: false,
    icon: 'videocamera',
  })
  videoData?: string;

  @Field('Question', {
    type: FormFieldType.autocomplete,
    collectionName: 'files',
    clearable: true,
    secondary: true,
    filterable: false,
    sortable: false,
    icon: 'attachment',
  })
  document?: StoredFile | null;
  documentRef?: string | null;

  @Field('Question', {
    ...recordGroups,
    title: 'GROUPS',
    required: true,
  })
  group?: string[];

  @Searchable('Question')
  @Field('Question', { ...tagPicker('questions'), secondary: true, filterable: true })
  tags?: string[];

  @Field('Question', { type: toggle, help: 'ENABLETRANSLATIONHELP', section: 'ADVANCED', columnDefinition: { hide: true } })
  enableTranslation?: boolean;

  /** Where questions are not translated, each is for readers of one language. */
  @Field('Question', {
    ...audienceLanguagePicker,
    section: 'ADVANCED',
    condition: `not (${isTranslated})`,
    deleteOnHidden: false,
    filterable: true,
  })
  language?: string;

  @Field('Question', {
    type: number,
    section: 'ADVANCED',
    condition: isWiki,
    min: 1,
    sortable: true,
    columnDefinition: { hide: true },
  })
  version?: number;

  @Field('Question', { type: toggle, visible: false, filterable: true, columnDefinition: { hide: true } })
  isWiki?: boolean;

  @Field('Question', { type: toggle, visible: false, readonly: true, filterable: true, icon: 'verified' })
  isVerified?: boolean;
  verifiedByRef?: string;

  @Field('Question', { ...author, title: 'AUTHOR' })
  user?: User;
  userRef?: string;
  userLanguage?: string;

  @Field('Question', { ...timestamp, visible: false, columnDefinition: { width: 180 } })
  date?: string | Date;

  /** The course to which the question belongs. */
  planRef?: string;

  @CalculatedField('Question')
  answersCount?: number;
  @CalculatedField('Question')
  likesCount?: number;
  @CalculatedField('Question')
  viewsCount?: number;
  @CalculatedField('Question')
  bookmarksCount?: number;
  @CalculatedField('Question')
  isLikedByMe?: boolean;
  @CalculatedField('Question')
  isBookmarkedByMe?: boolean;
  @CalculatedField('Question')
  isViewedByMe?: boolean;
}
