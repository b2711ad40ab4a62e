import { nextTick } from 'vue'
import { $http, $message } from '@/services'
import { isNoAnswer } from '@/common/service/http'
import { useIntention } from '@/common/use/useIntention'
import { isEmpty } from '@/common/util/empty'
import type { ApiResponse } from '@contract/envelope'
import { applyStatus, type ApplyStatus, type ButtonEvent } from '@contract/forms/descriptions'
import type { TableRequest } from '@contract/forms/tables'
import { asText, isKind, savedValue, type Values } from './fieldValues'
import type { Sheet } from './sheet'
import type { SheetButton } from './sheetButtons'

/** Says that the user has left a field empty. */
const emptied = 'setEmptyZor'

/** The record as it is sent: in the formats that the table holds, and with a mark for what is empty. */
function recordToSend({
  values,
  fields,
  addId,
  differences,
}: Pick<Sheet, 'values' | 'fields' | 'addId' | 'differences'>) {
  const record: Values = { ...values, id: addId.value }
  for (const field of fields.value) {
    const { attributeCode: code } = field
    if (!code || code === 'id' || isKind(field, 'hidden')) continue
    record[code] = isEmpty(record[code]) ? emptied : savedValue(field, record[code], differences)
  }
  return record
}

const isOutside = (address: string) => /^https?:\/\//.test(address)

/**
 * Saves the record, and moves it through its approval. `unsure`: it may have been decided on, but nobody has said so. After
 * a refusal, which names no event, somebody else may have done so.
 */
export function useSaving(sheet: Sheet, unsure: (event?: ButtonEvent) => void = () => {}) {
  const { form, complete, tableInfo, differences, fields, dictData, isStored, addId, queryData } = sheet
  const { code } = tableInfo

  /** What the description names is asked first, and may refuse. */
  async function isAgreed(record: Values) {
    const address = asText(isStored.value ? tableInfo.updBeforeUrl : tableInfo.beforeUrl)
    if (!address) return true
    const staff = dictData.fk_basic_staff_id?.find(({ value }) => value === record.fk_basic_staff_id)
    const known = Object.entries(record).filter(([, value]) => value !== emptied)
    const body = { code, ...(staff && { id_card_num: staff.key }), ...Object.fromEntries(known) }
    const asked = isOutside(address)
      ? $http.post('/application/externalApi', { ...body, apiUrl: address })
      : ($http.request({ url: address, method: 'POST', data: body }) as Promise<ApiResponse>)
    const answer = await asked
    // With 503 the text has been shown already.
    if (!answer.success && answer.code !== 503) $message.error(answer.message)
    return answer.success
  }

  // Saving may hand the record in, and a decision leads to the next one, so that each works only once: whoever tries
  // again after a lost answer gets the first one.
  const [storing, deciding] = [useIntention(), useIntention()]
  /** It may have arrived although its answer was lost. */
  let isSent = false

  /** What was typed stays, over the record as it is now. */
  async function refused() {
    if (!isStored.value) return false
    await sheet.getQueryById()
    await nextTick()
    unsure()
    return false
  }

  async function store(record: Values, buttonId: string) {
    if (isSent && !isStored.value) isStored.value = !!(await sheet.isThere())
    if (!(await isAgreed(record))) return false
    const { version } = queryData.value
    const sent: TableRequest = { fields: record, code, spObjectNodeButtonConfigId: buttonId, version }
    isSent = true
    const answer: { success: boolean; result?: Values } = await (isStored.value
      ? storing.confirmed(sent, (again) => $http.post('/application/edit', again))
      : storing
          .confirmed(sent, (again) => $http.post('/application/add', again))
          .catch(async (failure: unknown) => {
            if (isNoAnswer(failure) && (await sheet.isThere())) return { success: true }
            throw failure
          }))
    if (!answer.success) return refused()
    // Should the approval fail now, the next tap edits this record and adds no second one.
    sheet.saved()
    queryData.value = { ...queryData.value, version: answer.result?.version }
    return true
  }

  /** What has been decided can't be decided again, so after a lost answer the page has to ask how the record stands. */
  const decided = <Answer>(event: ButtonEvent, asked: Promise<Answer>) =>
    asked.catch((failure: unknown) => {
      if (isNoAnswer(failure)) unsure(event)
      throw failure
    })

  const audit = async (
    event: ButtonEvent,
    status: ApplyStatus,
    opinion: string,
    spObjectNodeButtonConfigId: string,
  ) => {
    const decision = { id: addId.value, code, dictApplyStatusId: status, auditOpinion: opinion }
    const sent = { ...decision, ...(spObjectNodeButtonConfigId && { spObjectNodeButtonConfigId }) }
    const asked = deciding.confirmed(sent, (again) => $http.get('/application/audit', again))
    return (await decided(event, asked)).success || refused()
  }

  /** The script that a button or the table has for this moment. One that fails, or names what is missing, stops the save. */
  async function isPrepared({ buttonEvent, backScript }: SheetButton) {
    const isWorkflow = !!tableInfo.fkSpActivitiModelId
    const own = sheet.info.elementsConfig?.find(({ elementId }) => elementId === 'btn-save')?.frontScript
    const script = isWorkflow ? backScript : own
    try {
      const result = await sheet.runBeforeSaving(script)
      if (!differences.scriptRequires || !script?.includes('requireOption') || !Array.isArray(result)) return true
      if (result.length) $message.error(`${result.join('、')}必填`)
      return !result.length
    } catch (error) {
      console.warn(`The script before "${buttonEvent}" failed:`, error)
      return false
    }
  }

  const decisions: Partial<Record<ButtonEvent, ApplyStatus>> = {
    back: applyStatus.back,
    revoke: applyStatus.revoke,
    void: applyStatus.void,
  }

  /** Answers with the record once everything has arrived, else with false. */
  async function handleOk(button: SheetButton, opinion = ''): Promise<Values | false> {
    const { buttonEvent: event, id = '' } = button
    if (!(await isPrepared(button))) return false
    const decision = decisions[event]
    complete.value = !(differences.drafts && tableInfo.fkSpActivitiModelId && event === 'save')
    if (!decision && sheet.view === 'edit' && !form.check()) return false
    $message.loading()
    try {
      if (!(await sheet.reserveId())) return false
      const record = recordToSend(sheet)
      if (decision) return (await audit(event, decision, opinion, event === 'back' ? id : '')) && record
      if (!(await store(record, id))) return false
      const isHandedIn = event === 'agree' || (event === 'pass' && differences.drafts)
      return (!isHandedIn || (await audit(event, applyStatus.pass, opinion, id))) && record
    } finally {
      $message.loaded()
    }
  }

  return {
    handleOk,
    async remove() {
      const answer = await decided('delete', $http.delete('/application/delete', { code, id: addId.value }))
      if (answer.success) void $message.success(answer.message)
      if (answer.success) sheet.saved()
      return answer.success
    },
    /** What an approver is reminded of when sending a record back. */
    summary: () =>
      differences.embedded
        ? ''
        : fields.value
            .map(({ showName, attributeCode }) => `${showName}:${asText(form.values[attributeCode])};`)
            .join(''),
  }
}
