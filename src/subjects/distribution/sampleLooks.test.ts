/*
 * Checks for which states of the work, and how long after its start, the time for the video is
 * still told.
 */
import { expect, test } from 'vitest'
import { moment } from '@/common/util/moment'
import { sampleStates, sampleWays, sampleWorkStates as works } from '@contract/distribution/samples'
import { waitsForVideo } from './sampleLooks'

const { open, handedIn, returned, settled } = works
// Being late matters only for returned work: after 11 days it is no longer told, while open work
// still is.
test.each([
  ['open work', open, 2, true],
  ['open work that is too late', open, 11, true],
  ['returned work', returned, 2, true],
  ['returned work, which stays open for ever', returned, 11, false],
  ['work under review', handedIn, 2, true],
  ['settled work', settled, 2, false],
])('the time for the video of %s', (_, sample_work_status, days, isTold) => {
  // Counted back from the current moment, so the cases don't age.
  const work_create_time = moment().add(-days).format('YYYY-MM-DD HH:mm:ss')
  const order = { order_status: sampleStates.completed, work_sample_type: sampleWays.video }
  expect(waitsForVideo({ ...order, sample_work_status, work_create_time })).toBe(isTold)
})
