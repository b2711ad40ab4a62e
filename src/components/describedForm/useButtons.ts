/*
 * Turns the state of a sheet into the actions of its bar and carries out what is pressed.
 * `actions` is worked out anew whenever the record changes; each action leads to `press`, which
 * saves at once, asks for confirmation, or puts a question into `opinion`. The answer to a
 * question comes back through its `send`, and both ways end in `finish`, which tells the caller
 * only when a record came back.
 */
import { computed, shallowRef } from 'vue'
import { $message, $Route, getStoredUserInfo } from '@/services'
import type { ButtonEvent } from '@contract/forms/descriptions'
import type { Action } from '../ActionBar.vue'
import type { Values } from './fieldValues'
import { useSaving } from './saving'
import type { Sheet } from './sheet'
import { sheetButtons, type SheetButton } from './sheetButtons'

/** A decision that is given with words of its own. */
export interface AskedOpinion {
  title: string
  placeholder: string
  text: string
  /**
   * Answers whether the decision went through.
   */
  send: (opinion: string) => Promise<boolean>
}

/**
 * 'agree' isn't among them, because only an embedded sheet asks for words there; `press` gives it
 * its question.
 */
const questions: Partial<Record<ButtonEvent, [title: string, placeholder: string]>> = {
  back: ['退回意见', '请输入退回意见'],
  revoke: ['撤消申请', '请输入撤消原因'],
  void: ['申请作废', '请输入作废原因'],
}

/** What the bar at the foot offers, and what its buttons do. */
export function useButtons(
  sheet: Sheet,
  then: {
    edit: () => void
    done: (record?: Values, event?: ButtonEvent) => void
    unsure: (event?: ButtonEvent) => void
  },
) {
  const { info, view, queryData, isStored, differences } = sheet
  const { handleOk, remove, summary } = useSaving(sheet, then.unsure)
  // Read once, when the buttons are set up. The text 'false' keeps 'edit' away from an embedded
  // sheet.
  const { isEdit } = $Route().query
  const userId = getStoredUserInfo().id
  const opinion = shallowRef<AskedOpinion>()

  // Without a record from `handleOk` the caller isn't told, and the answer is false.
  async function finish(button: SheetButton, said?: string) {
    const record = await handleOk(button, said)
    if (record) then.done(record, button.buttonEvent)
    return !!record
  }

  /** By decision: what was said about a record that a colleague has changed meanwhile. */
  const unsent: Partial<Record<ButtonEvent, string>> = {}
  // `text` is what the box begins with; `otherwise` is sent when it is left empty.
  function ask(button: SheetButton, [title, placeholder]: [string, string], text = '', otherwise = '') {
    const { buttonEvent: event } = button
    // Remembered as the question opens. If it opens at version 3 and a failed attempt leaves
    // version 4 in `queryData`, the question closes and the words wait in `unsent`; if it is still
    // 3, the question stays open.
    const { version } = queryData.value
    async function send(said: string) {
      const isDone = await finish(button, said || otherwise)
      if (isDone || queryData.value.version === version) return isDone
      // It has to be read before it is decided about.
      unsent[event] = said
      opinion.value = undefined
      return false
    }
    // Words kept from before win over `text`, even when they are empty.
    opinion.value = { title, placeholder, text: unsent[event] ?? text, send }
  }

  function press(button: SheetButton) {
    const { buttonEvent: event } = button
    if (event === 'edit') return then.edit()
    if (event === 'save' || event === 'pass') return finish(button)
    if (event === 'agree' && !differences.embedded) {
      // A rejected confirmation counts as not done.
      return $message.confirm('是否确认通过?', () => finish(button, '同意')).catch(() => false)
    }
    if (event === 'agree') return ask(button, ['通过', '请输入意见，非必填！'], '', '同意！')
    if (event === 'delete') {
      // Here `done` gets neither record nor event, unlike after `finish`.
      return $message
        .confirm(differences.deleteQuestion, async () => (await remove()) && then.done())
        .catch(() => false)
    }
    const question = questions[event]
    // 'back' can be asked in any sheet and begins with the summary; the other two need a sheet
    // that withdraws.
    if (question && (event === 'back' || differences.withdraws))
      ask(button, question, event === 'back' ? summary() : '')
  }

  const actions = computed<Record<string, Action>>(() => {
    // An id may be reserved before anything is saved. Until the record is stored it is left out,
    // or `sheetButtons` would take a new record for an existing one.
    const record = isStored.value ? { ...queryData.value, id: sheet.addId.value } : {}
    const buttons = sheetButtons(info, { view, record, userId, isEdit }, differences)
    return Object.fromEntries(
      buttons.map((button) => [button.buttonEvent, { text: button.text, main: button.main, act: () => press(button) }]),
    )
  })
  return { actions, opinion }
}
