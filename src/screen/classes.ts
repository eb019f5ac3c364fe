/**
 * The class names of the screen layer's elements. Components carry them, the style sheet gives them their shape and
 * the rules made from the app's appearance give them their colours. Content of old apps knows the first group.
 */
export const classes = {
  panelBody: 'x-panel-body',
  button: 'x-button',
  buttonPressed: 'x-button-pressed',
  hidden: 'x-hidden-display',
  accordion: 'x-layout-accordion',
  accordionItem: 'x-accordion-item',
  accordionArrow: 'x-accordion-arrow',
  titledPicker: 'ux-titled-picker',
  pickerTitle: 'ux-picker-title',

  panel: 'x-panel',
  /** A panel of its own size above everything else. */
  floating: 'x-floating',
  /** A panel that fills the window. */
  fullscreen: 'x-fullscreen',
  scroller: 'x-scroller',
  scrollerParent: 'x-scroller-parent',

  toolbar: 'x-toolbar',
  toolbarDark: 'x-toolbar-dark',
  toolbarLight: 'x-toolbar-light',
  toolbarTitle: 'x-toolbar-title',
  dockedTop: 'x-docked-top',
  dockedBottom: 'x-docked-bottom',
  /** A docked item that lies over the content. */
  dockedOverlay: 'x-docked-overlay',

  buttonLabel: 'x-button-label',
  buttonIcon: 'x-button-icon',
  /** An icon that is a mask: its background shows through. */
  iconMask: 'x-icon-mask',
  badge: 'x-badge',
  segmented: 'x-segmented-button',

  tabPanel: 'x-tabpanel',
  tabBar: 'x-tabbar',
  tab: 'x-tab',
  tabActive: 'x-tab-active',
  tabIcon: 'x-tab-icon',
  tabLabel: 'x-tab-label',

  list: 'x-list',
  row: 'x-list-row',
  rowSelected: 'x-list-row-selected',
  /** Has the focus without being asked for it. */
  quietFocus: 'x-quiet-focus',
  /** Drawn in each row; a selected row's marker is its `::after`. */
  rowMarker: 'x-list-row-marker',
  groupHeader: 'x-list-header',
  emptyText: 'list_emptyText',

  form: 'x-form',
  field: 'x-field',
  selectText: 'x-select-text',
  carousel: 'x-carousel',
  carouselBody: 'x-carousel-body',
  actionSheet: 'x-actionsheet',
  actionSheetBody: 'x-actionsheet-body',
  messageBox: 'x-messagebox',
  picker: 'x-picker',
  pickerBar: 'x-picker-bar',
  mask: 'x-mask',
  /** The box with the spinner on the mask. */
  loading: 'x-mask-loading',
} as const
