/*
 * Keeps the signed-in user's money figures and points tasks in one reactive object, together with
 * the requests that fill it. Both requests go through `told`, which shows a failure and still
 * rejects; the task list also goes through `keep`, which hands on records only after a success.
 * Signing out puts the empty values back.
 */
import { reactive } from 'vue'
import { $http } from '@/common/service/http'
import { $message } from '@/common/service/message'
import { getStoredUserInfo, onSignOut, sameSession } from '@/common/service/session'
import type { ApiResponse, PageResult } from '@contract/envelope'
import type { PointsTask } from '@contract/tasks/points'

const empty = () => ({
  balance: 0,
  /** Before that, nobody is told that they have nothing. */
  balanceIsKnown: false,
  income: 0,
  taskNum: 0,
  freezeBalance: 0,
  myTaskList: [] as PointsTask[],
})

const state = reactive(empty())
// Assigns into the same object, because `space` and the screens hold on to it; a new one would
// leave them with the old figures.
onSignOut(() => Object.assign(state, empty()))

/** Tells the user about a failed request by what the server said, and passes the failure on. */
export const told = <Result>(request: Promise<Result>) =>
  request.catch((failure: { message?: string } | undefined) => {
    if (failure?.message) $message.error(failure.message)
    return Promise.reject(failure)
  })

export async function keep<Item>(request: Promise<ApiResponse<PageResult<Item>>>, into: (records: Item[]) => void) {
  const answer = await request
  // A refusal leaves the earlier records in place, whereas an empty list is a success and replaces
  // them.
  if (!answer.success) return undefined
  into(answer.result.records)
  return answer.result.records
}

const actions = {
  async getProfitData() {
    const id = getStoredUserInfo().id ?? ''
    // Taken before the request, so that an answer arriving after a change of session isn't written
    // into the next user's figures.
    const isSame = sameSession()
    const answer = await told($http.get('/vl/buVlPersonalIncomeStatement/queryById', { id }))
    if (answer.success && isSame()) {
      const { balance, cumulativeIncome, numberTasksCompleted, freezeBalance } = answer.result
      Object.assign(state, {
        balance,
        balanceIsKnown: true,
        income: cumulativeIncome,
        taskNum: numberTasksCompleted,
        freezeBalance,
      })
    }
    return answer
  },

  getMyTaskList: () =>
    told(
      keep($http.post('/space/station/user/task', { pageNo: 1, pageSize: 9999 }), (tasks) => {
        state.myTaskList = tasks
      }),
    ),
}

/** The talent's money figures and points tasks. */
export const space = Object.assign(state, actions)
