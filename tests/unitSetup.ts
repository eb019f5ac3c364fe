/** Unit tests see no movements: what slides or fades is there, or gone, at once. Those of the stand-in have no page. */
if ('Element' in globalThis) Object.assign(Element.prototype, { animate: undefined })
