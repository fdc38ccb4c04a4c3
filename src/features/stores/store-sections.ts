/** The lists on the page of a store: open and finished missions, contacts and notes. */
import { latestPhotos } from '@helpers/photo-order';
import { photosAround } from '@shell/media/photos-around';
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { ContactsService } from '@core/services/contacts.service';
import { MissionsService } from '@core/services/missions/missions.service';
import { NotesService } from '@core/services/notes.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import type { FilterField, Filters } from '@models';
import { is } from '@models/filters';
import type { Location } from '@models/location.model';
import type { Note } from '@models/note.model';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import type { GridSettings } from '@shell/lists/grid-inputs';
import type { LiveList } from '@shell/pages/live-list.component';
import { type MissionActionName, MissionRowActions } from '@shell/pages/mission-row-actions';
import { UtilsService } from '@shell/utils/utils.service';

/**
 * A list together with its place on the page; `get()` returns the sections of all tabs in one
 * array, and `tab` is what tells them apart.
 */
export interface StoreSection extends LiveList {
  /** The tab in which the list stands. */
  tab: 'activities' | 'history' | 'info';
}

/**
 * What the page has to supply. The service is shared by the whole application and keeps neither
 * store nor page, so both come in with each call.
 */
export interface SectionPlace {
  /**
   * Decides which empty lists are hidden, whether photos get a section, and whether the history
   * offers the advanced query builder.
   */
  isWeb: boolean;
  /** The element in which forms and missions open. */
  host(): Element | null | undefined;
  /**
   * Handed on as a bare function, as `host` is too, so an implementation must not rely on `this`;
   * an arrow function works.
   */
  showMission(mission: EntityBase): unknown;
  clearRequestsBadge(): unknown;
}

@Injectable({ providedIn: 'root' })
export class StoreSections {
  private readonly missions = inject(MissionsService);
  private readonly contacts = inject(ContactsService);
  private readonly notes = inject(NotesService);
  private readonly session = inject(SessionService);
  private readonly authentication = inject(AuthenticationService);
  private readonly utils = inject(UtilsService);
  private readonly actions = inject(MissionRowActions);
  private readonly formThenSave = inject(FormThenSave);

  /**
   * Builds new sections on each call, from the permissions of that moment. Each one is copied with
   * `isOfOneStore` added last, so that the mark always wins while other `gridExtraOptions` of the
   * section are kept.
   */
  get(store: Location, place: SectionPlace): StoreSection[] {
    const sections = [...this.activities(store, place), this.history(store, place), ...this.records(store, place)];
    return sections.map((section) => ({
      ...section,
      settings: { ...section.settings, gridExtraOptions: { ...section.settings.gridExtraOptions, isOfOneStore: true } },
    }));
  }

  /**
   * Returns four lists for everybody and up to three more, depending on permissions: seven at
   * most.
   */
  private activities(store: Location, place: SectionPlace): StoreSection[] {
    const { missions } = this;
    const { canValidate, canReceiveService, canCreateService } = this.authentication.getPermissions();
    const here = is('locationRef', 'eq', store._id);
    // Adds the store to every group, since a group without it would not be tied to this store:
    // [[a], [b, c]] becomes [[a, here], [b, c, here]]. An empty list of filters stays empty, so at
    // least one group is expected.
    const inStore = (filters: Filters): Filters => filters.map((group) => [...group, here]);
    // A single group that already contains the store, so it must not go through `inStore` as well.
    // Further conditions are appended to the same group.
    const ofOthers = (type: string, ...more: FilterField[]): Filters => [
      [
        is('status', 'inq', ['booked', null]),
        is('ownerRef', 'nin', [this.session.userId, null]),
        is('type', 'eq', type),
        here,
        ...more,
      ],
    ];
    // What the user has given to others stands among his own.
    const isGivenByOthers = ['creatorRef', 'creatorRefs'].map((field) => is(field, 'nin', [this.session.userId]));
    // Holds what the lists of this tab have in common. `settings` is spread last, so a caller can
    // replace any default, as the request lists do with their sorts and empty state.
    const list = (
      [heading, emptyStateDescription, progressCss]: [string, string, string],
      filters: Filters,
      actions: MissionActionName[],
      settings: GridSettings = {},
    ): StoreSection => ({
      tab: 'activities',
      settings: {
        heading,
        collectionName: 'missions',
        filters,
        sorts: missions.getMissionSorts(),
        progressCss,
        isFramed: true,
        showSearch: false,
        showSearchInModal: true,
        emptyState: 'mission',
        emptyStateDescription,
        mapTransform: missions.getPendingTransform(),
        mapTransformAsync: true,
        advancedFiltersFields: missions.getMissionTodoAdvancedFiltersFields(true, false),
        ...settings,
      },
      // The actions are looked up when the rows ask for them, not while the sections are being
      // built.
      rowActions: () => this.actions.get(...actions),
      onSelected: place.showMission,
    });
    const hidden = { hideIfEmpty: true };
    // On the web an empty list disappears; elsewhere it stays and shows its empty state. Lists
    // with `hidden` disappear on both.
    const onWeb = { hideIfEmpty: place.isWeb };
    const ofColleagues = { isOnlineOnly: true };
    const booking: MissionActionName[] = ['assign', 'schedule', 'unbook'];
    // Shared by the button of the empty state and the create button, so both start a request for
    // this store.
    const ask = () => this.utils.showServiceCreate(store._id);
    // Replaces the mission defaults of `list`, and therefore only works when passed in its last
    // argument.
    const requests = {
      sorts: missions.getRequestSorts(),
      advancedFiltersFields: missions.getRequestAdvancedFiltersFields(true),
      emptyState: 'request',
    };
    // Attached outside `list`, which has no parameter for it. Both request lists clear the same
    // badge.
    const onHeadingClicked = () => place.clearRequestsBadge();
    // A missing permission spreads an empty array, so that list is left out altogether instead of
    // being shown empty. The validation and request filters receive the store's id directly and
    // need no `inStore`.
    return [
      list(['MYMISSIONS2', 'MISSIONSTODOEMPTY', 'info'], inStore(missions.getMissionOngoingFilters()), booking, onWeb),
      list(['OTHERMISSIONS', 'STORETODOEMPTY', 'info'], ofOthers('mission'), booking, { ...onWeb, ...ofColleagues }),
      list(['TODOSFORME', 'MISSIONSTODOEMPTY', 'info'], inStore(missions.getActionPlanOngoingFilters()), booking, hidden),
      list(['TODOSFOROTHER', 'STORETODOEMPTY', 'info'], ofOthers('todo', ...isGivenByOthers), booking, {
        ...hidden,
        ...ofColleagues,
      }),
      ...(canValidate
        ? [
            list(['TOVALIDATE', 'TOVALIDATEEMPTY', 'success'], missions.getMissionToValidateFilters(store._id), [], {
              customFilter: missions.getMissionToValidateCustomFilter(),
              ...onWeb,
              ...ofColleagues,
              advancedFiltersFields: missions.getMissionToValidateAdvancedFiltersFields(true),
            }),
          ]
        : []),
      ...(canReceiveService
        ? [
            {
              ...list(
                ['REQUESTRECEIVEDS', 'REQUESTRECEIVEDEMPTY', 'royal'],
                missions.getRequestFilters(null, false, store._id),
                ['assign', 'schedule', 'unbook'],
                { ...requests, ...hidden },
              ),
              onHeadingClicked,
            },
          ]
        : []),
      ...(canCreateService
        ? [
            {
              ...list(
                ['REQUESTRAISEDS', 'REQUESTEMPTY', 'dark'],
                missions.getRequestFilters(null, true, store._id),
                ['assign', 'schedule', 'delete'],
                { ...requests, ...onWeb, emptyStateButtonText: 'STARTNOW', emptyStateHandler: ask },
              ),
              onHeadingClicked,
              create: { text: 'NEWREQUEST', handler: ask },
            },
          ]
        : []),
    ];
  }

  /**
   * Unlike the lists of activities, this one has no row actions: a finished mission can only be
   * opened from here.
   */
  private history(store: Location, { isWeb, showMission }: SectionPlace): StoreSection {
    const { missions } = this;
    return {
      tab: 'history',
      settings: {
        heading: 'HISTORYMISSIONS',
        collectionName: 'missions',
        progressCss: 'black',
        showSearch: true,
        isOnlineOnly: true,
        filters: missions.getMissionFinishedFilters(store._id, false),
        sorts: missions.getMissionFinishedSorts(),
        advancedFiltersFields: missions.getMissionFinishedAdvancedFiltersFields(true),
        emptyState: 'mission',
        emptyStateDescription: 'HISTORYMISSIONSEMPTY',
        showAdvancedQueryBuilder: isWeb,
      },
      onSelected: showMission,
    };
  }

  /**
   * Contacts and notes are returned for every device. Photos come first, and only outside the web,
   * which makes two sections there and three elsewhere.
   */
  private records(store: Location, { isWeb, host }: SectionPlace): StoreSection[] {
    const { contacts, notes, utils } = this;
    const common = {
      isFramed: true,
      showSearch: false,
      showSearchInModal: true,
      editable: true,
      forceSelect: true,
      progressCss: 'black',
      hideIfEmpty: false,
    };
    // Makes the click handler for one kind of record. `mayEdit` is asked about the clicked record
    // at the time of the click; without it every record counts as editable, which is the case for
    // contacts.
    const show = (collectionName: 'contacts' | 'notes', title: string, mayEdit: (record: EntityBase) => boolean = () => true) =>
      ((data: EntityBase) => {
        // The form opens for reading first; `editable` says whether this record may be changed
        // from there.
        const options = { collectionName, title, readonly: true, editable: mayEdit(data) };
        // `host()` is called on opening, because the element may not exist yet when the sections
        // are built. Null becomes undefined for the option.
        return this.formThenSave.saveRecord(collectionName, { data, options, host: host() ?? undefined });
      }) satisfies StoreSection['onSelected'];
    const addContact = () => utils.showContactCreate(store._id, host());
    const addNote = () => utils.showNoteCreate(store._id, host());
    // One rule serves three places: editing in the list, deleting in the list, and the form that
    // opens on a click. They would contradict each other if only one were changed.
    const mayEditNote = notes.getNoteAllowEditFn() as (record: EntityBase) => boolean;
    return [
      ...(isWeb ? [] : [this.photos(store)]),
      {
        tab: 'info',
        settings: {
          ...common,
          heading: 'CONTACTS',
          collectionName: 'contacts',
          formReadonlyTitle: 'CONTACT',
          emptyState: 'contact',
          filters: contacts.getContactFilters(store._id),
          sorts: contacts.getContactSorts(),
          beforeCreateFn: contacts.getContactBeforeCreateFn(store._id),
          emptyStateDescription: 'CONTACTEMPTY',
          emptyStateButtonText: 'STARTNOW',
          emptyStateHandler: addContact,
        },
        onSelected: show('contacts', 'CONTACT'),
        create: { text: 'NEWCONTACT', handler: addContact },
      },
      {
        tab: 'info',
        settings: {
          ...common,
          heading: 'NOTES',
          collectionName: 'notes',
          formReadonlyTitle: 'ZUVEXANOTE',
          emptyState: 'note',
          filters: notes.getNoteFilters(store._id),
          sorts: notes.getNoteSorts(),
          beforeCreateFn: notes.getNoteBeforeCreateFn(store._id),
          allowEditFn: mayEditNote as (note: Note) => boolean,
          allowDeleteFn: mayEditNote as (note: Note) => boolean,
          emptyStateDescription: 'NOTEEMPTY',
          emptyStateButtonText: 'STARTNOW',
          emptyStateHandler: addNote,
        },
        onSelected: show('notes', 'ZUVEXANOTE', mayEditNote),
        create: { text: 'NEWNOTE', handler: addNote },
      },
    ];
  }

  /**
   * Filters by the store directly and is hidden while there are no photos, so it needs no empty
   * state.
   */
  private photos(store: Location): StoreSection {
    return {
      tab: 'info',
      settings: {
        heading: 'PHOTOS',
        collectionName: 'photos',
        isFramed: true,
        showSearch: false,
        showSearchInModal: true,
        hideIfEmpty: true,
        displayType: 'card-cell',
        displayTypes: ['card-cell', 'card-feed'],
        progressCss: 'black',
        filters: [[is('locationRef', 'eq', store._id)]],
        sorts: latestPhotos(),
        formReadonlyTitle: 'PHOTO',
      },
      // The list is passed along with the photo, so that the viewer receives its neighbours too.
      // The right to annotate is read at each opening.
      onSelected: (photo: EntityBase, list) => {
        return this.utils.showSlidesMedia({
          ...photosAround(photo, list),
          canAnnotate: this.authentication.getPermissions().canValidate,
        });
      },
    };
  }
}
