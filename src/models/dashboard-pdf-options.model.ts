/*
 * Offers the layout of the printed pages and a switch for including all tabs.
 */
import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';

/**
 * One key serves as title and stored value, so renaming it changes what is saved.
 * `DASHBOARDPDFSINGLECOLUMN` gets the description `DASHBOARDPDFSINGLECOLUMNDESCRIPTION`.
 */
const card = (name: string) => ({ title: name, description: `${name}DESCRIPTION`, value: name });

/** The options for printing a dashboard. */
@Model({ className: 'DashboardPdfOptions' })
export class DashboardPdfOptions {
  @Field({
    type: FormFieldType.selectcard,
    values: [card('DASHBOARDPDFTWOCOLUMNS'), card('DASHBOARDPDFSINGLECOLUMN')],
    translate: true,
    required: true,
    filterable: false,
  })
  type?: string;

  @Field({ type: FormFieldType.toggle })
  allTabs?: boolean;
}
