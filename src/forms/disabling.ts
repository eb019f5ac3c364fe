type Control = HTMLInputElement | HTMLTextAreaElement

/** Makes every box, radio button and text on the page unchangeable. Gives the function that undoes it. */
export function disableControls(): () => void {
  const controls = [...document.querySelectorAll<Control>('input, textarea')]
  const changed = controls.flatMap((control) => {
    const way = /^(checkbox|radio)$/.test(control.type) ? 'disabled' : 'readOnly'
    if (control[way]) return []
    control[way] = true
    return { control, way } as const
  })
  return () => {
    for (const { control, way } of changed) control[way] = false
  }
}
