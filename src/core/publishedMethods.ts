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

/**
 * Moves members of a record into an object that patches know, under their older names, and leaves accessors in the record:
 * it uses what stands in that object. Patches may know the record itself; then it is both.
 *
 *     moveMembers(wording, FormatHelper, { GetForrmatedPoint: 'amounts' })
 */
export function moveMembers<T extends object>(
  record: T,
  target: object,
  names: Record<string, keyof T & string>,
): void {
  const members = record as Record<string, unknown>
  const moved = target as Record<string, unknown>
  for (const [older, own] of Object.entries(names)) {
    moved[older] = members[own]
    Object.defineProperty(members, own, {
      configurable: true,
      enumerable: true,
      get() {
        const value = moved[older]
        return typeof value === 'function' ? (value.bind(target) as unknown) : value
      },
      set: (value: unknown) => void (moved[older] = value),
    })
  }
}

/**
 * Gives the methods of a class their older names, and has the plain ones call them: so they reach the methods of a class
 * that a patch derives from it, too.
 */
export function moveMethods<Self>(
  target: { prototype: Self },
  names: Record<string, keyof Self & string>,
): void {
  const methods = target.prototype as Record<string, unknown>
  for (const [older, own] of Object.entries(names)) {
    Object.defineProperty(methods, older, { configurable: true, writable: true, value: methods[own] })
    Object.defineProperty(methods, own, {
      configurable: true,
      get(this: Record<string, unknown>) {
        return this[older]
      },
      set(this: Record<string, unknown>, method: unknown) {
        this[older] = method
      },
    })
  }
}
