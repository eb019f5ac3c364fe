/** What the service knows of one set of an exercise. It gets back all that it has sent. */
export interface ExerciseSet {
  reps_target?: number | string
  weight_target?: number | string
  /** What was done: as typed, 0 for a set that was skipped, empty before. */
  reps?: number | string | null
  weight?: number | string | null
}

/** A page of an exercise's guide: a picture or a video, with HTML below it. */
export interface GuidePage {
  /** A file name on the service. */
  image?: string | null
  /** The id of a video. */
  youtube?: string | null
  text?: string | null
}

/** What the service offers in place of an exercise. */
export interface Alternative {
  name: string
  exerciseID: string
}

export interface TrainingExercise {
  exerciseID: string
  title: string
  /** Empty for an exercise that is measured by time. */
  sets: ExerciseSet[]
  /** In seconds. */
  time_target?: number | string | null
  /** In seconds from the service, in minutes once it was done on this phone. */
  time?: number | string | null
  /** The energy that it takes, as a multiple of that at rest. */
  MET?: number | string
  /** A text with its unit once the exercise is done. */
  calories?: number | string
  complete?: unknown
  guide?: GuidePage[] | null
  /** Its position among all exercises of the cycle. */
  id: number
  session_title: string
  session_id: number | string
  cls: string
  /** How long it took when it was done on this phone. */
  seconds?: number
}

export interface TrainingSession {
  title: string
  sessionNo: number | string
  exercises: TrainingExercise[]
}

/** A week of training. */
export interface TrainingCycle {
  cycleNo?: number | string
  /** The user's, in kilograms. */
  weight?: number | string
  sessions?: TrainingSession[]
  /** The same as `cycleNo`. */
  cycleID?: number | string
  /** Those of all sessions, in their order. */
  exercises: TrainingExercise[]
}

export interface FoodDiaryEntry {
  /** 0 until the service has taken it. */
  id: string | number
  name: string | number
  /** A text with its sign and unit. */
  cal: string | number
  prot: string | number
  carb: string | number
  fats: string | number
  date: string
  cls?: string
}

export interface FoodDiaryDay {
  /** As in "2024-3-7", like all dates of the service. */
  date: string
  entries: FoodDiaryEntry[]
  target_cal?: string | number
  target_prot?: string | number
  target_carb?: string | number
  target_fats?: string | number
}

/** An entry on its way to the service; a new one has the id 0. */
export interface FoodDiaryItem extends Pick<
  FoodDiaryEntry,
  'id' | 'name' | 'prot' | 'carb' | 'fats' | 'date'
> {
  calo: string | number
  /** Stays on the phone: the entries that the day had before. A new one like it, and the service has taken it without a word. */
  known?: FoodDiaryEntry['id'][] | undefined
}
