/**
 * Variables that the player itself neither reads nor sets any more. Old patches and content may: they find them on the
 * page with these values.
 */
export const olderVariables = {
  /** When the page was loaded. */
  time: new Date(),
  current_locked_tab_id: 0,
  current_locked_tab_title: null,
  global_dynamicContent: undefined,
  dynamicWidgetInApp: undefined,
  global_event_tab: undefined,
  global_detailsEvent_tab: undefined,
  events_tapSafe: true,
  delivery_mode_tapsafe: true,
  order_tapsafe: true,
  menu_tapsafe: true,
  reloadActionHistory: undefined,
  // Title-bar buttons, which the tab types give by themselves now.
  global_directoryMapBtn: false,
  global_directoryListMapBtn: false,
  global_directoryFavMapBtn: false,
  global_directionBtn: false,
  global_messageCentreEditBtn: false,
  global_shopBasketBtns: false,
  items_value: 0,
  total_ordered_price: 0,
  redeem_clicked: 0,
  str_html_cart_list: '',
  str_prev_orders: undefined,
  contact_form: undefined,
  top_loyalty_panel: 0,
  account_address_list: undefined,
  json_Address: undefined,
  array_ordered_ids_notshowed: [],
}
