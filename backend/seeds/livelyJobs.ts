import type { Caller } from '../core/caller'
import { db } from '../core/database'
import { newId } from '../core/ids'
import { topUp } from '../core/movements'
import { apply } from '../records/tasks/applications'
import { answerTalent } from '../records/tasks/sampleMerchants'
import { handInSample } from '../records/tasks/sampleTalents'
import { submitNew } from '../records/tasks/submissions'
import { takes } from '../records/tasks/takeLife'
import { findTake } from '../records/tasks/takes'
import { askTask } from '../records/tasks/taskLife'
import { people } from './people'
import { praise, workers } from './takes'
import { callerOf } from './tasks'
import * as works from './tasks/more'

const jobs = [works.candle, works.coffee, works.scarf, works.chair]

/** How many days a job takes from its publication to the last word about it. */
export const jobLasts = 7

/** Seats that are left for whoever looks for work in the app. */
const free = 3

type InDays = (wait: number, act: () => void) => void

/** The sample merchant has work for the others, accepts who applies first, and pays. */
export function publishJob(inDays: InDays) {
  // One kind after the other, so that no month pays the same as the one before.
  const { count } = db.one<{ count: number }>('SELECT count(*) AS count FROM tasks -- reads all: for an operator')!
  const form = jobs[count % jobs.length]!()
  const seats = Number(form.employed_num)
  const merchant = callerOf(people.merchant)
  const id = newId()
  topUp({ key: `lively ${id}`, cents: 800_00, merchant: merchant.id, title: '支付宝充值' })
  submitNew(merchant, { ...form, employed_num: seats + free }, id)
  askTask(callerOf(people.agent), id, 'approve', { version: 1, review_remarks: '' })
  for (const worker of Object.values(workers).slice(0, seats)) inDays(1, () => workOn(id, worker(), merchant, inDays))
}

function workOn(task: string, talent: Caller, merchant: Caller, inDays: InDays) {
  const id = apply(talent, task, true)?.id
  if (!id) return
  answerTalent(findTake(id)!)
  inDays(3, () => handInSample(talent, findTake(id)!))
  inDays(4, () => answerTalent(findTake(id)!))
  inDays(jobLasts - 1, () => takes.ask(merchant, id, 'evaluate', praise(5, '完成得很用心。')()))
}
