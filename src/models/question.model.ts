/*
 * Defines one record for two uses, a question or a wiki article, told apart by `isWiki`.
 * Conditions, written as text expressions over the form's values, decide which fields appear:
 * photo and video exclude each other, the language is asked for just where translation is off, and
 * the version just for articles.
 */
import { FormFieldType } from '@helpers/field-types';
import { CalculatedField, Field, Model, Searchable } from './decorators';
import { Entity, type StoredFile } from './shared/entity';
import { audienceLanguagePicker, author, picture, recordGroups, tagPicker, timestamp } from './shared/pickers';
import { part, query } from './shared/relations';
import type { User } from './user.model';

const { text, textarea, toggle, number } = FormFieldType;

/**
 * The expressions name fields inside strings, which the compiler does not check: whoever renames
 * `isWiki`, `imageData`, `videoData` or `enableTranslation` must change them here too.
 */
export const questionFormConditions = {
  isWiki: 'isWiki == 1',
  hasNoPhoto: 'not getAttributeValue("imageData")',
  hasNoVideo: 'not getAttributeValue("videoData")',
  isTranslated: 'enableTranslation == 1',
};
const { isWiki, hasNoPhoto, hasNoVideo, isTranslated } = questionFormConditions;

/**
 * Limits what is loaded of the author; a view that needs another field of that person has to add
 * it here.
 */
const authorFields = ['_id', 'firstName', 'lastName', 'username', 'imageData', 'email', 'telephone', 'role'];

/** A question to colleagues, or an article of the wiki. */
@Model({
  className: 'Question',
  collectionName: 'questions',
  icon: 'question',
  ...query(part('user', authorFields), part('document', ['_id', '_downloadURL', '_filename', 'size', 'mimeType', 'boxId'])),
})
export class Question extends Entity {
  @Searchable()
  @Field({ type: text, required: true, filterable: true, sortable: true, icon: 'text-predefined' })
  title?: string;

  @Searchable()
  @Field({ type: textarea, language: 'html', filterable: true, sortable: false, icon: 'text-predefined' })
  description?: string;

  /** A question has either a photo or a video. */
  @Field({ ...picture, title: 'PHOTO', condition: hasNoVideo, secondary: true })
  imageData?: string;

  /**
   * Counterpart of the photo's condition. With neither set, both fields are offered; once
   * `videoData` has a value the photo field goes away, and the other way round.
   */
  @Field({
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

  /**
   * The choice can be cleared, so the value and its reference may be `null` as well as undefined.
   */
  @Field({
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

  @Field({
    ...recordGroups,
    title: 'GROUPS',
    required: true,
  })
  group?: string[];

  @Searchable()
  @Field({ ...tagPicker('questions'), secondary: true, filterable: true })
  tags?: string[];

  /**
   * Switching this on hides `language`, whose condition becomes `not (enableTranslation == 1)`.
   * The language chosen before is kept, because that field sets `deleteOnHidden: false`.
   */
  @Field({ type: toggle, help: 'ENABLETRANSLATIONHELP', section: 'ADVANCED', columnDefinition: { hide: true } })
  enableTranslation?: boolean;

  /** Where questions are not translated, each is for readers of one language. */
  @Field({
    ...audienceLanguagePicker,
    section: 'ADVANCED',
    condition: `not (${isTranslated})`,
    deleteOnHidden: false,
    filterable: true,
  })
  language?: string;

  @Field({
    type: number,
    section: 'ADVANCED',
    condition: isWiki,
    min: 1,
    sortable: true,
    columnDefinition: { hide: true },
  })
  version?: number;

  /**
   * Not shown in the form, yet the condition of `version` reads it, so its value has to come from
   * somewhere other than the user's input there.
   */
  @Field({ type: toggle, visible: false, filterable: true, columnDefinition: { hide: true } })
  isWiki?: boolean;

  @Field({ type: toggle, visible: false, readonly: true, filterable: true, icon: 'verified' })
  isVerified?: boolean;
  verifiedByRef?: string;

  @Field({ ...author, title: 'AUTHOR' })
  user?: User;
  userRef?: string;
  userLanguage?: string;

  @Field({ ...timestamp, visible: false, columnDefinition: { width: 180 } })
  date?: string | Date;

  /** The course to which the question belongs. */
  planRef?: string;

  @CalculatedField()
  answersCount?: number;
  @CalculatedField()
  likesCount?: number;
  @CalculatedField()
  viewsCount?: number;
  @CalculatedField()
  bookmarksCount?: number;
  @CalculatedField()
  isLikedByMe?: boolean;
  @CalculatedField()
  isBookmarkedByMe?: boolean;
  @CalculatedField()
  isViewedByMe?: boolean;
}
