/*
 * Adds further lists, the requests that fill them and the texts made from them to the store's own
 * space object. Actions write through the mutations or straight into `state`, and the getters
 * compute afresh from it at each call. Loading the messages sets off a chain: unread ones may
 * ring, they are marked as read on the server, and then the badge is counted anew. Signing out
 * puts the fields added here back to their empty values.
 */
import { getStoredUserInfo, onSignOut } from '@/common/service/session'
import { moment, twoDigits } from '@/common/util/moment'
import { serverNow } from '@/common/util/serverTime'
import { $config, $http } from '@/services'
import { keep, space as own, told } from '@/store/space'
import type { PageRequest } from '@contract/envelope'
import type { ApplicationRecord } from '@contract/forms/tables'
import type { StationMessage } from '@contract/messages'
import type { PointsTask } from '@contract/tasks/points'
import { setterOf } from './setterOf'

type Row = ApplicationRecord

/**
 * The common shape of both kinds of help record, so that one list can show them together; `time`
 * is there to sort by.
 */
interface HelpItem {
  id: string
  typeName: string
  title: unknown
  des: unknown
  state_name: unknown
  time: number
}

/**
 * A function rather than a constant, so that each reset brings new arrays and not ones that have
 * been filled meanwhile.
 */
const empty = () => ({
  taskTallList: [] as PointsTask[],
  myTaskStateList: [] as PointsTask[],
  showMessage: false,
  drawList: [] as Row[],
  myDrawList: [] as Row[],
  darwPageNo: 1,
  darwPageSize: 10,
  isExitAddr: true,
  messageList: [] as StationMessage[],
  msgBadge: 0,
  myHelpEach: [] as HelpItem[],
  anonymityNum: 0,
  topPopupMsg: {} as Partial<StationMessage>,
})

/**
 * Object.assign returns its first argument, so `state` and the store's space are one object and a
 * write through either shows in both.
 */
const state = Object.assign(own, empty())
onSignOut(() => Object.assign(state, empty()))

const set = setterOf(state)

/**
 * Most of these replace one field outright, so a caller hands over the complete new value.
 * SET_DARWPAGE writes two fields at once, and SET_ANONYMITYNUM takes no value and adds one.
 */
const mutations = {
  SET_BALANCE: set('balance'),
  SET_INCOME: set('income'),
  SET_TASKNUM: set('taskNum'),
  SET_FREEZEBALANCE: set('freezeBalance'),
  SET_MYTASKLIST: set('myTaskList'),
  SET_TASKTALLLIST: set('taskTallList'),
  SET_MYTASKSTATELIST: set('myTaskStateList'),
  SET_SHOWMESSAGE: set('showMessage'),
  SET_DRAWLIST: set('drawList'),
  SET_MYDRAWLIST: set('myDrawList'),
  SET_DARWPAGE: (page: { darwPageNo: number; darwPageSize: number }) => void Object.assign(state, page),
  SET_ISEXITADDR: set('isExitAddr'),
  SET_MESSAGELIST: set('messageList'),
  SET_MSGBADEG: set('msgBadge'),
  SET_MYHELPEACH: set('myHelpEach'),
  SET_TOPPOPUPMSG: set('topPopupMsg'),
  SET_ANONYMITYNUM: () => void state.anonymityNum++,
}

const timeOf = (text: unknown) => moment(`${text as string}`).valueOf()

/**
 * Splits the time until a moment into fields named by the prefix: 3725 seconds with 'live' give
 * live_diffHours 1, live_diffMinutes 2 and live_diffSeconds 5. A moment already past gives
 * negative parts, since both trunc and % keep the sign.
 */
function timeLeft(until: unknown, prefix: 'live' | 'start', now: number) {
  // Without a time the spread in getDrawList adds no fields to the record.
  if (!until) return {}
  const seconds = (timeOf(until) - now) / 1000
  return {
    [`${prefix}_diffHours`]: Math.trunc(seconds / 3600),
    [`${prefix}_diffMinutes`]: Math.trunc((seconds % 3600) / 60),
    [`${prefix}_diffSeconds`]: Math.round(seconds % 60),
  }
}

/**
 * Builds an action that fetches the user's first ten records of one code and tags each with its
 * type name, by which helpItem later tells them apart.
 */
const ownRecords = (code: string, typeName: string) => async () => {
  const answer = await $http.post('/application/pageList', {
    pageNo: 1,
    pageSize: 10,
    code,
    searchFields: [{ fieldName: 'userid', compareSymbols: '=', value: getStoredUserInfo().id }],
  })
  // Rejecting, instead of returning an empty list, keeps getMyHelpEach from replacing its list
  // with half of the data.
  if (!answer.success) return Promise.reject([])
  return answer.result.records.map((record) => ({ ...record, typeName }))
}

const helpTypes = { cooperation: '互惠', help: '互助' }
const getMyCooperate = ownRecords('HHXX', helpTypes.cooperation)
const getMyHelp = ownRecords('HZXX', helpTypes.help)

/**
 * The two kinds keep title and description under different names, so the tag picks the pair to
 * read. The end date counts for sorting where there is one, otherwise the date of creation.
 */
function helpItem(record: Row & { typeName: string }): HelpItem {
  const isCooperation = record.typeName === helpTypes.cooperation
  return {
    id: record.id,
    typeName: record.typeName,
    state_name: record.state_name,
    title: isCooperation ? record.type_reciprocity_name : record.type_help_name,
    des: isCooperation ? record.reciprocity_description : record.help_express,
    time: timeOf(record.end_date || record.create_time),
  }
}

const actions = {
  getMyTaskStateList: (query: PageRequest & { state: string }) =>
    told(keep($http.post('/space/station/user/task', query), mutations.SET_MYTASKSTATELIST)),

  getTaskHallList: (page: PageRequest) =>
    told(
      keep($http.post('/space/station/all/task', { code: 'JFRW', ...page, is_it_over: 0 }), mutations.SET_TASKTALLLIST),
    ),

  // Remembers the page it is given, so a call without one loads the same page again, at first page
  // 1 with 10 records. A refusal returns undefined and leaves the old list.
  async getDrawList(page?: PageRequest) {
    if (page) mutations.SET_DARWPAGE({ darwPageNo: page.pageNo, darwPageSize: page.pageSize })
    const { darwPageNo: pageNo, darwPageSize: pageSize } = state
    const answer = await told($http.post('/lottery/list', { code: 'XYCJ', pageNo, pageSize }))
    if (!answer.success) return undefined
    // Read once for the whole list, so that all countdowns start from the same moment.
    const now = serverNow()
    state.drawList = answer.result.records.map((record) => ({
      ...record,
      ...timeLeft(record.live_time, 'live', now),
      ...timeLeft(record.starting_time, 'start', now),
    }))
    return state.drawList
  },

  getMyDrawList: (query: PageRequest & { state: number | string }) =>
    told(keep($http.post('/lottery/user/list', { code: 'YHCJ', ...query }), mutations.SET_MYDRAWLIST)),

  // A refusal leaves isExitAddr as it was, which is true until an answer has said otherwise.
  async isExitAddress() {
    const answer = await $http.post('/application/pageList', { code: 'SHDZ', userid: getStoredUserInfo().id })
    if (!answer.success || !answer.result) return undefined
    state.isExitAddr = answer.result.records.length > 0
    return answer.result.records
  },

  getMyCooperate,
  getMyHelp,

  async getMyHelpEach() {
    const lists = await Promise.all([getMyHelp(), getMyCooperate()])
    state.myHelpEach = lists
      .flat()
      .map(helpItem)
      .sort((a, b) => b.time - a.time)
  },

  async getSpaceMessage(page: PageRequest) {
    const receiver = getStoredUserInfo().id ?? ''
    const answer = await $http.get('/message/sysSms/pageList', { ...page, receiver, code: 'vlmrz' })
    if (!answer.success || !answer.result) return undefined
    state.messageList = answer.result.records
    const unread = state.messageList.filter((message) => !message.isHaveRead)
    unread.forEach(actions.setMessage)
    // Not awaited, so the caller gets the messages without waiting for the marking. The badge is
    // fetched when every marking succeeded, and also when nothing was unread, because Promise.all
    // of an empty list resolves. One failed marking skips it quietly.
    Promise.all(unread.map(actions.setRead)).then(actions.getSpaceBadge, () => {})
    return answer.result.records
  },

  // Without a matching template the old badge stays; a negative count is shown as 0.
  async getSpaceBadge() {
    const answer = await $http.get('/message/sysSms/template')
    const template = answer.success && answer.result.find(({ title }) => title === 'Velmora')
    if (template) state.msgBadge = Math.max(0, template.badge)
  },

  // Turns a refusal into a rejection, as Promise.all in getSpaceMessage would otherwise count it
  // as marked.
  async setRead({ id }: StationMessage) {
    const answer = await $http.post('/message/sysSms/isHaveRead', { id, is_have_read: 1 })
    if (!answer.success) return Promise.reject(answer)
  },

  /** Good news rings: the message is shown when the sound starts. */
  setMessage(message: StationMessage) {
    if (!/已通过|微信/.test(message.title)) return
    const sound = new Audio(`${$config.fileHost}upFiles/static/audio/gold.mp3`)
    // Browsers may refuse to play sound before the user has touched the page; the message is then
    // not shown, and the rejection ends here.
    sound.play().then(
      () => mutations.SET_TOPPOPUPMSG(message),
      () => {},
    )
  },

  setAnonymityNum: mutations.SET_ANONYMITYNUM,
}

const getters = {
  // Takes milliseconds as a number or as text made of digits alone; anything else, a minus sign
  // included, gives an empty text.
  tsToTime(time: number | string) {
    if (!/^\d+$/.test(`${time}`)) return ''
    const date = new Date(Number(time))
    const day = [date.getFullYear(), twoDigits(date.getMonth() + 1), date.getDate()].join('-')
    return `${day} ${[date.getHours(), date.getMinutes(), date.getSeconds()].join(':')}`
  },

  // Divides without rounding, so 1500 becomes 1.5k and 1234 becomes 1.234k.
  doneIncome: () => (state.income >= 1000 ? `${state.income / 1000}k` : `${state.income || 0}元`),

  getTaskTallDetailById: (id: string) =>
    [...state.taskTallList, ...state.myTaskList, ...state.myTaskStateList].find((task) => task.id === id),

  setRecentMsgTime(time: string) {
    const minutes = Math.floor((serverNow() - timeOf(time)) / 60_000)
    // Must run from the largest unit to the smallest, since the first that fits is taken: 11520
    // minutes are eight days, reach the week's 10080 and give one week. A month counts as 30 days.
    const units: [number, string][] = [
      [30 * 24 * 60, '个月前'],
      [7 * 24 * 60, '周前'],
      [24 * 60, '天前'],
      [60, '个小时前'],
      [1, '分钟前'],
    ]
    // Less than a minute, or a time ahead of the server's clock, fits no unit and falls back to
    // size 0, whose text stands without a number.
    const [size, text] = units.find(([size]) => minutes >= size) ?? [0, '刚刚']
    return size ? `${Math.floor(minutes / size)}${text}` : text
  },
}

/** The lists of the older points features, beside what the store has of its own. */
export const space = Object.assign(state, mutations, actions, getters)
