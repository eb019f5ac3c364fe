// Those of the stand-in have no page.
if ('Element' in globalThis) {
  // Unit tests see no movements: what slides or fades is there, or gone, at once.
  Object.assign(Element.prototype, { animate: undefined })
  // What no test answers finds no connection.
  globalThis.fetch = () => Promise.reject(new TypeError('No connection'))
}
