/** What patches find of the records that a form picks from a service's list: nothing so far. */
export function publishSelectItemNames(): void {}
