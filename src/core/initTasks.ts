export interface InitTask {
  /** Names the task, for whoever looks at the list. */
  ref: string
  fn: () => void
}

/** Work that needs the main panel. It waits until that stands; what comes later runs at once. */
export class InitTasks {
  tasks: InitTask[] = []
  isReady = false

  runAfter(task: InitTask): void {
    this.tasks.push(task)
    this.run()
  }

  /** The end of the initialisation. The tasks run on the next turn. */
  appInitCompleted(): void {
    this.isReady = true
    setTimeout(() => this.run())
  }

  run(): void {
    // Taken off one by one: a task may hand in another, and none runs again after a failure.
    while (this.isReady && this.tasks.length > 0) this.tasks.shift()?.fn?.()
  }
}

export const initTasks = new InitTasks()
