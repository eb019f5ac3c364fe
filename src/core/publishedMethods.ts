type Work<Self> = (self: Self, ...given: never[]) => unknown

/**
 * Shows functions as methods of a published class: what a method is called on is the function's first argument. A patch
 * that replaces the method replaces the function for everybody.
 *
 *     addMethods(FormWidget, submission, { _submitForm: 'send' })     // form._submitForm() is submission.send(form)
 */
export function addMethods<Self, Name extends string>(
  target: { prototype: Self },
  record: Record<Name, Work<Self>>,
  names: Record<string, Name>,
): void {
  for (const [published, own] of Object.entries(names)) {
    Object.defineProperty(target.prototype, published, {
      configurable: true,
      get() {
        const work = record[own] as (self: Self, ...given: unknown[]) => unknown
        return function (this: Self, ...given: unknown[]) {
          return work(this, ...given)
        }
      },
      set(method: (...given: unknown[]) => unknown) {
        record[own] = (self: Self, ...given: unknown[]) => method.apply(self, given)
      },
    })
  }
}

/** Shows members of a class under older names as well. */
export function addOlderNames<Self>(target: { prototype: Self }, names: Record<string, keyof Self>): void {
  for (const [older, own] of Object.entries(names)) {
    Object.defineProperty(target.prototype, older, {
      configurable: true,
      get(this: Self) {
        return this[own]
      },
      set(this: Self, value: Self[typeof own]) {
        this[own] = value
      },
    })
  }
}
