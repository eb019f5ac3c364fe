/** Unit tests see no movements: what slides or fades is there, or gone, at once. */
Object.assign(Element.prototype, { animate: undefined })
