import { state } from './state.ts'

/** Compares dotted version texts: the player's own and those of the phone's system. */
export class Version {
  version = state.app.version

  /** The version as a number, "6.21.2" as 6.2102: each part weighs a hundredth of the one before. */
  toNumber(version = this.version): number {
    return version.split('.').reduce((sum, part, index) => sum + Number(part) / 100 ** index, 0)
  }

  /** Whether a version lies between two others; both ends count as inside. */
  withinVersions(from: string, to: string, version = this.version): boolean {
    const number = this.toNumber(version)
    return this.toNumber(from) <= number && number <= this.toNumber(to)
  }

  /** Null when there is no version to compare. */
  equalToOrAboveVersion(from: string, version: string | null | undefined): boolean | null {
    return version ? this.toNumber(version) >= this.toNumber(from) : null
  }
}

export const version = new Version()
