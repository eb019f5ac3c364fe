interface InitTask {
  /** Names the task, for whoever looks at the list. */
  ref: string
  fn: () => void
}

/** Tasks that need the main panel. They wait until that stands; later ones run at once. */
export class InitTasks {
  tasks: InitTask[] = []
  isReady = false

  runAfter(task: InitTask): void {
    this.tasks.push(task)
    this.run()
  }

  /** Ends the initialisation: the tasks run on the next turn. */
  appInitCompleted(): void {
    this.isReady = true
    setTimeout(() => this.run())
  }

  run(): void {
    // The tasks are taken off one by one: a task may hand in another, and none runs again after a failure.
    while (this.isReady && this.tasks.length > 0) this.tasks.shift()?.fn?.()
  }
}

export const initTasks = new InitTasks()
