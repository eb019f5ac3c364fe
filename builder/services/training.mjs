import { readdirSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { areaFolder, areaJson } from '../areas.mjs'
import { userByEmail } from '../users.mjs'

/** `athletes`: what the fitness service knows of each user, by id. */
export const remember = () => ({ athletes: new Map() })

/** The player sends the users' logins there, so it has an address of its own. */
export const settings = (address) => ({ fitnessTracker_url: `${address}/fitness/` })

const currentCycle = 3
const refused = { body: { error: 'login' } }

export const endpoints = {
  'POST services/fitnessLogin.php': ({ form, world }) => ({
    body: userOf(world, form.user, form.pass) ? { success: true } : { message: 'Wrong name or password.' },
  }),

  'POST fitness/api/fitnessTraining': withAthlete(async ({ form, address }, athlete) => {
    const plan = await areaJson('training', 'plan.json', address)
    if (form.a === 'gre') return { body: plan.alternatives }
    for (const one of listOf(form.replace)) {
      const { name } = plan.alternatives.find(({ exerciseID }) => exerciseID === one.exerciseID_replace)
      athlete.replaced.set(keyOf(one, one.exerciseID_find), {
        exerciseID: one.exerciseID_replace,
        title: name,
      })
    }
    for (const { sets, time, calories, ...one } of listOf(form.sync)) {
      athlete.trained.set(keyOf(one, one.exerciseID), { sets: listOf(sets), time, calories, complete: 1 })
    }
    athlete.completed.push(...listOf(form.complete))
    return { body: cycleOf(plan, Number(form.cycleNo ?? currentCycle), athlete) }
  }),

  'POST fitness/api/fitnessDiet': withAthlete(async ({ form, address }, athlete) => {
    const { targets, meals } = await areaJson('training', 'meals.json', address)
    const date = form.date || dayText(new Date())
    if (!athlete.seeded.has(date)) {
      athlete.seeded.add(date)
      // Today has only begun.
      const eaten = date === dayText(new Date()) ? meals.slice(0, 2) : meals
      for (const meal of eaten) athlete.food.push({ ...meal, id: String(athlete.nextId++), date })
    }
    for (const { calo, ...item } of listOf(form.add)) {
      const old = athlete.food.find(({ id }) => id === item.id)
      if (old) Object.assign(old, item, { cal: calo })
      else athlete.food.push({ ...item, cal: calo, id: String(athlete.nextId++) })
    }
    const removed = listOf(form.remove)
    athlete.food = athlete.food.filter(({ id }) => !removed.includes(id))
    return { body: { date, ...targets, entries: athlete.food.filter((entry) => entry.date === date) } }
  }),

  ...Object.fromEntries(
    readdirSync(join(areaFolder('training'), 'images')).flatMap((file) => {
      const name = file.replace('.svg', file === 'el_default.svg' ? '.png' : '.jpg')
      return ['150x100/crop', '275x150/pad'].map((cut) => [
        `GET fitness/resources/image/97/${cut}/fitness/${name}`,
        picture(file),
      ])
    }),
  ),
  'GET youtube/vi/teapot00001/default.jpg': picture('lunge.svg'),
  'GET youtube/vi/teapot00001/hqdefault.jpg': picture('lunge.svg'),
}

function picture(file) {
  return async () => ({
    type: 'image/svg+xml',
    body: await readFile(join(areaFolder('training'), 'images', file)),
  })
}

/** Wraps an endpoint of the fitness service, which gets the login with each request. */
function withAthlete(answer) {
  return (request) => {
    const { form, world } = request
    const user = userOf(world, form.u, form.p)
    if (!user) return refused
    if (!world.athletes.has(user.id)) {
      world.athletes.set(user.id, {
        replaced: new Map(),
        trained: new Map(),
        completed: [],
        food: [],
        seeded: new Set(),
        nextId: 1,
      })
    }
    return answer(request, world.athletes.get(user.id))
  }
}

function userOf(world, name, password) {
  const user = userByEmail(world, name)
  return user?.password === password ? user : undefined
}

/** The plan of a week with what the user has done; the weights grow from week to week. */
function cycleOf({ weight, sessions }, cycleNo, { replaced, trained }) {
  const planned = (session) => (exercise) => {
    const place = { cycleNo, sessionNo: session.sessionNo }
    const chosen = { ...exercise, ...replaced.get(keyOf(place, exercise.exerciseID)) }
    const sets = exercise.sets.map((set) => ({
      ...set,
      weight_target: set.weight_target + 2 * (cycleNo - currentCycle),
      reps: '',
      weight: '',
    }))
    const done = trained.get(keyOf(place, chosen.exerciseID))
    return { ...chosen, sets, time: 0, calories: 0, complete: 0, ...done }
  }
  return {
    cycleNo,
    weight,
    sessions: sessions.map((session) => ({ ...session, exercises: session.exercises.map(planned(session)) })),
  }
}

function keyOf({ cycleNo, sessionNo }, exerciseID) {
  return `${cycleNo} ${sessionNo} ${exerciseID}`
}

/** The form's lists arrive as records with the positions for names. */
function listOf(list) {
  return Object.values(list ?? {})
}

function dayText(date) {
  return `${date.getFullYear()}-${date.getMonth() + 1}-${date.getDate()}`
}
