export interface Animation {
  type: 'slide' | 'fade' | 'pop' | 'none'
  /** The way of the movement. A panel that slides left comes in from the right. */
  direction?: 'left' | 'right' | 'up' | 'down'
  duration?: number
  delay?: number
  /** Runs when the movement has ended, or at once when there is none. */
  onEnd?: () => void
}

/** What callers give: an animation, only its type, or false for none. Unknown types count as none. */
export type AnimationOption = Animation | string | boolean | null | undefined

const defaultDuration = 250
const running = new WeakMap<HTMLElement, { cancel(): void }>()

export function toAnimation(option: AnimationOption, otherwise: Animation['type'] = 'none'): Animation {
  if (option === undefined || option === true) return { type: otherwise }
  if (!option) return { type: 'none' }
  const animation = typeof option === 'string' ? ({ type: option } as Animation) : option
  return ['slide', 'fade', 'pop'].includes(animation.type) ? animation : { ...animation, type: 'none' }
}

/**
 * Moves an element in or out. A later movement of the same element replaces the running one, whose `onEnd` is dropped:
 * a panel that was to be destroyed after leaving may have been called back.
 */
export function animate(
  element: HTMLElement,
  way: 'in' | 'out',
  animation: Animation,
  done?: () => void,
): void {
  running.get(element)?.cancel()
  const end = () => {
    running.delete(element)
    done?.()
    animation.onEnd?.()
  }
  const duration = animation.duration ?? defaultDuration
  const isStill = animation.type === 'none' || duration + (animation.delay ?? 0) === 0
  if (isStill || reducedMotion() || !canAnimate(element)) {
    end()
    return
  }
  const away = awayFrame(animation, way)
  const rest = { transform: 'none', opacity: 1 }
  const player = element.animate(way === 'in' ? [away, rest] : [rest, away], {
    duration,
    delay: animation.delay ?? 0,
    // What comes is quickly there. What goes would seem to vanish that way.
    easing: way === 'in' ? 'cubic-bezier(0.32, 0.72, 0, 1)' : 'cubic-bezier(0.35, 0.15, 0.25, 1)',
    fill: 'both',
  })
  const movement = {
    cancel: () => {
      running.delete(element)
      player.cancel()
    },
  }
  const finish = () => {
    if (running.get(element) !== movement) return
    end()
    player.cancel()
  }
  running.set(element, movement)
  player.onfinish = finish
  // A page in the background gets no frames; the end must come all the same.
  setTimeout(finish, duration + (animation.delay ?? 0) + 100)
}

function awayFrame({ type, direction = 'left' }: Animation, way: 'in' | 'out'): Keyframe {
  if (type === 'fade') return { opacity: 0 }
  if (type === 'pop') return { opacity: 0, transform: 'scale(0.9)' }
  const sign = (direction === 'left' || direction === 'up' ? 1 : -1) * (way === 'in' ? 100 : -100)
  const axis = direction === 'left' || direction === 'right' ? 'X' : 'Y'
  return { transform: `translate${axis}(${sign}%)` }
}

function canAnimate(element: HTMLElement): boolean {
  return element.isConnected && typeof element.animate === 'function'
}

/** The user wants nothing to move that needn't. */
export function reducedMotion(): boolean {
  return matchMedia('(prefers-reduced-motion: reduce)').matches
}
