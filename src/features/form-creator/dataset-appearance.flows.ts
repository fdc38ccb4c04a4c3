/** Lets authors choose how lists show the rows of a dataset: as cards, on a map and so on, and which field stands where. */
import { Injectable, inject } from '@angular/core';
import { CustomModelsService } from '@core/services/custom-models.service';
import { getSlideFields } from '@helpers/conditions/field-value';
import { canBeShown } from '@helpers/card-types';
import { FormFieldType } from '@helpers/field-types';
import type { ReorderValue } from '@forms/records/reorder-groups';
import type { CustomModel } from '@models/custom-model.model';
import { DISPLAY_MODES } from '@models/form-definition/display-modes';
import { customModelDisplayTypes } from '@models/form-definition/display-types';
import type { FieldChoice, FormField } from '@models/form-field';
import { ModelRegistry } from '@models';
import { FormThenSave } from '@shell/dialogs/form-then-save';

const { reorder, autocomplete, address, location } = FormFieldType;

type Mode = keyof typeof DISPLAY_MODES;

/**
 * Leaves out modes that cannot be shown. The name is added last, so that it is the key in
 * DISPLAY_MODES even if the entry has a name of its own.
 */
const modes = (...names: Mode[]) => ({ values: names.filter(canBeShown).map((name) => ({ ...DISPLAY_MODES[name], name })) });

/** The choice of ways to show the rows. Those in use now come first. */
function modeField(dataset: CustomModel, platform: 'web' | 'mobile', hidden: Mode[]): FormField & { definition: ReorderValue } {
  // Stored names may be unknown to DISPLAY_MODES or not showable here. They are dropped before
  // `modes` looks them up.
  const shown = customModelDisplayTypes(platform, dataset).filter(
    (name): name is Mode => name in DISPLAY_MODES && canBeShown(name),
  );
  // There is always at least one visible mode: with nothing usable stored, the list of cards takes
  // the place.
  const visible: Mode[] = shown.length ? shown : ['card-list'];
  // Puts the card list among the hidden modes when it is not in use, so that it can be chosen
  // again, and keeps a mode from standing on both sides. With only "kanban" in use on phones, the
  // rest is card-list, card-feed, card-map and calendar, as far as they can be shown.
  const rest = (['card-list', ...hidden] as Mode[]).filter((name) => !visible.includes(name));
  return {
    name: `${platform}DisplayTypes`,
    title: platform.toUpperCase(),
    type: reorder,
    tab: 'DISPLAYTYPES',
    tabIndex: 1,
    definition: { active: { title: 'VISIBLE', ...modes(...visible) }, available: { title: 'HIDDEN', ...modes(...rest) } },
  };
}

/**
 * Places that can take more than one field. They are matched by name with PLACES, so a name has to
 * be spelled alike in both.
 */
const SEVERAL = ['title', 'description', 'status', 'uifields'];
/**
 * The order here is the order in which the form asks for them.
 */
const PLACES = ['title', 'description', 'status', 'background', 'icon', 'iconText', 'badge', 'uifields'];

@Injectable({ providedIn: 'root' })
export class DatasetAppearanceFlows {
  private readonly datasets = inject(CustomModelsService);
  private readonly formThenSave = inject(FormThenSave);

  /**
   * Returns a new object and leaves the given dataset as it is. If the dialog answers null or
   * undefined, spreading it adds nothing and the result is a plain copy.
   */
  async showCustomModelAppearance(dataset: CustomModel): Promise<CustomModel> {
    const inPages = getSlideFields<FormField>(dataset.slides);
    // Fields on pages win. The plain `fields` list counts only when the pages hold none, and may
    // itself be missing or null.
    const fields = inPages.length ? inPages : ((dataset['fields'] as FormField[] | null | undefined) ?? []);
    const options = {
      title: 'APPEARANCE',
      noTenant: true,
      hideOptional: true,
      formDefinition: appearanceFields(dataset, fields),
    };
    // The update carries only the id and the appearance, not the rest of the dataset as it was
    // when the form was opened.
    const saved = await this.formThenSave.open({ data: dataset.appearance ?? {}, options }, (appearance) =>
      this.datasets.update({ _id: dataset._id, appearance }),
    );
    return { ...dataset, ...saved };
  }
}

function appearanceFields(dataset: CustomModel, fields: FormField[]): FormField[] {
  // An optional setting whose answer is the `name` of the chosen entry. The entries may therefore
  // be fields, modes or plain objects, as long as they have a name.
  const choice = (name: string, values: object[], multiple = false): FormField => ({
    name,
    type: autocomplete,
    required: false,
    clearable: true,
    multiple,
    values: values as FieldChoice[],
    idOnly: true,
    idAttributeName: 'name',
    tab: 'FIELDMAPPING',
    tabIndex: 2,
  });
  // Only these fields can say where a row stands on the map. Without any, the setting is there but
  // has nothing to choose.
  const places = fields.filter(({ type }) => type === address || type === location);
  // Start and end of a calendar entry are chosen from the same list, and nothing here keeps them
  // from being the same field.
  const dates = fields.filter((field) => ModelRegistry.isDateTimeField(field));
  return [
    modeField(dataset, 'web', ['card-feed', 'card-grid', 'card-map', 'kanban', 'calendar']),
    // Phones cannot show tables.
    modeField(dataset, 'mobile', ['card-feed', 'card-map', 'kanban', 'calendar']),
    { ...choice('displayTypes', modes('card-list', 'card-feed', 'card-grid', 'card-map').values, true), translate: true },
    ...PLACES.map((name) => choice(name, fields, SEVERAL.includes(name))),
    choice('mapGeolocField', places),
    choice('calendarDateField', dates),
    choice('calendarDateEndField', dates),
    {
      ...choice(
        'calendarDefaultView',
        ['day', 'week', 'month'].map((name) => ({ name, title: name.toUpperCase() })),
      ),
      translate: true,
    },
  ];
}
