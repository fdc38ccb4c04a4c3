/** The only file that uses the library for tables. The library draws rows and columns; their contents come from `flat-rows.ts`. */
import {
  CellStyleModule,
  ClientSideRowModelModule,
  ColumnApiModule,
  CustomEditorModule,
  CustomFilterModule,
  DateFilterModule,
  type GridApi,
  type GridOptions,
  LocaleModule,
  ModuleRegistry,
  NumberFilterModule,
  PinnedRowModule,
  RenderApiModule,
  RowApiModule,
  RowAutoHeightModule,
  RowDragModule,
  RowStyleModule,
  ScrollApiModule,
  TextFilterModule,
  createGrid,
  themeQuartz,
} from 'ag-grid-community';
import { isBigFonts } from '@helpers/big-fonts';
import { gridTexts } from './grid-texts';

export type {
  ICellEditorComp as CellEditor,
  ICellEditorParams as CellEditorParams,
  ColDef,
  ColumnState,
  GridApi,
  GridOptions,
  ICellRendererParams,
  IHeaderParams as HeadParams,
} from 'ag-grid-community';

ModuleRegistry.registerModules([
  ...[ClientSideRowModelModule, ColumnApiModule, RowApiModule, RenderApiModule, ScrollApiModule],
  ...[CellStyleModule, RowStyleModule, RowAutoHeightModule, RowDragModule, CustomEditorModule, LocaleModule],
  PinnedRowModule,
  ...[TextFilterModule, NumberFilterModule, DateFilterModule, CustomFilterModule],
]);

const theme = themeQuartz.withParams({
  accentColor: 'var(--app-color)',
  backgroundColor: 'var(--surface)',
  foregroundColor: 'var(--ink)',
  borderColor: 'var(--line)',
  headerBackgroundColor: 'var(--surface)',
  headerTextColor: 'var(--ink-soft)',
  rowHoverColor: 'var(--app-color-10)',
  fontFamily: 'inherit',
  fontSize: 'var(--font-size-14)',
  headerFontSize: 'var(--font-size-12)',
  headerFontWeight: 700,
  wrapperBorder: false,
  wrapperBorderRadius: 0,
  columnBorder: false,
  headerColumnBorder: false,
  headerColumnResizeHandleColor: 'var(--line)',
});

/** `container` stands in a shadow root, to which the library's styles are added. */
export const createTable = <Row>(container: HTMLElement, options: GridOptions<Row>): GridApi<Row> =>
  createGrid(container, {
    theme,
    themeStyleContainer: container,
    animateRows: false,
    suppressColumnVirtualisation: false,
    rowHeight: isBigFonts() ? 52 : 44,
    headerHeight: 40,
    enableRtl: document.dir === 'rtl',
    localeText: gridTexts(),
    singleClickEdit: true,
    enableFilterHandlers: true,
    // Cells are reached with the arrow keys. If the Tab key also stopped at each cell, people could not get past a long
    // table.
    tabToNextCell: ({ editing, nextCellPosition }) => editing && (nextCellPosition ?? false),
    ...options,
  });
