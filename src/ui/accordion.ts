import { classes } from '../screen/classes.ts'
import { Panel, type Component, type PanelConfig } from '../screen/index.ts'
import './controls.css'

interface Section {
  child: Component
  header: HTMLElement
  /** Cuts off what is closed. */
  wrapper: HTMLElement
  /** The height the child had when it first came onto the page. */
  expandHeight: number
  isExpanded: boolean
  /** The timer of a section that is still opening or closing. */
  moving?: number | undefined
  isOpening: boolean
}

const animDuration = 300

/** A panel that shows each child under a header with its title, and one child at a time. All are closed at first. */
export class AccordionLayout extends Panel {
  private readonly sections = new Map<Component, Section>()

  constructor(config: PanelConfig) {
    super(config)
    this.addCls(classes.accordion)
    this.el.addEventListener('click', (event) => this.handleOwnerClick(event))
  }

  override markRendered(): void {
    if (this.rendered) return
    super.markRendered()
    for (const child of this.items) this.wrap(child)
  }

  override add(item: Parameters<Panel['add']>[0]): Component {
    const child = super.add(item)
    if (this.rendered) this.wrap(child)
    return child
  }

  override remove(child: Component, destroy?: boolean): void {
    const section = this.sections.get(child)
    clearTimeout(section?.moving)
    section?.wrapper.parentElement?.remove()
    this.sections.delete(child)
    super.remove(child, destroy)
  }

  isExpanded(child: Component): boolean {
    return this.sections.get(child)?.isExpanded ?? false
  }

  /** The child shows, and counts as open, when the movement has ended. */
  expandItem(child: Component): void {
    const section = this.sections.get(child)
    if (!section) return
    const height = section.expandHeight || child.el.offsetHeight
    section.wrapper.style.height = `${height}px`
    section.wrapper.style.visibility = ''
    section.isOpening = true
    this.move(section, true, () => {
      child.setHidden(false)
      // Pictures that have come since make it higher.
      section.wrapper.style.height = ''
    })
  }

  collapseItem(child: Component): void {
    const section = this.sections.get(child)
    if (!section) return
    section.wrapper.style.height = '0'
    // Out of the keyboard's way, too.
    section.wrapper.style.visibility = 'hidden'
    section.isOpening = false
    this.move(section, false)
  }

  collapseAll(): void {
    for (const { child, isExpanded, isOpening } of this.sections.values()) {
      if (isExpanded || isOpening) this.collapseItem(child)
    }
  }

  handleOwnerClick(event: Event): void {
    const header = event.target instanceof Element ? event.target.closest('.x-accordion-header') : null
    const section = [...this.sections.values()].find((one) => one.header === header)
    if (!section) return
    event.preventDefault()
    event.stopPropagation()
    if (section.isExpanded) this.collapseItem(section.child)
    else {
      this.collapseAll()
      this.expandItem(section.child)
    }
  }

  private move(section: Section, open: boolean, done?: () => void): void {
    section.header.setAttribute('aria-expanded', String(open))
    clearTimeout(section.moving)
    section.moving = window.setTimeout(() => {
      section.isExpanded = open
      section.isOpening = false
      done?.()
    }, animDuration)
  }

  private wrap(child: Component): void {
    if (this.sections.has(child)) return
    const expandHeight = child.el.offsetHeight
    child.addCls(classes.accordionItem)
    child.setHidden(true)

    const header = document.createElement('button')
    header.type = 'button'
    header.className = 'header_bar x-accordion-header'
    header.setAttribute('aria-expanded', 'false')
    const arrow = document.createElement('span')
    arrow.className = classes.accordionArrow
    header.append(arrow, (child.config as PanelConfig).title ?? '')

    const wrapper = document.createElement('div')
    wrapper.className = 'x-accordion-wrapper'
    const section = document.createElement('div')
    section.className = 'section'
    child.el.replaceWith(section)
    wrapper.append(child.el)
    section.append(header, wrapper)
    this.sections.set(child, { child, header, wrapper, expandHeight, isExpanded: false, isOpening: false })
  }
}
