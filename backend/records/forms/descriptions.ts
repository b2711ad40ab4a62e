import type { ControlKind, FormField, TableInfo } from '../../../contract/forms/descriptions'
import type { Caller } from '../../core/caller'
import { answer, endpoint, refuse } from '../../core/endpoint'
import { text } from '../../core/read'
import { approvalFor } from './approvals'

/** What forms and lists are drawn from. A record describes its table beside the rules for it. */
type Description = Omit<TableInfo, 'listButtons' | 'buActApply'>
const descriptions = new Map<string, (caller: Caller) => Description>()

export const describe = (code: string, description: (caller: Caller) => Description) =>
  void descriptions.set(code, description)

const descriptionOf = (caller: Caller, code: unknown) =>
  descriptions.get(text(code))?.(caller) ?? refuse('这张表没有可用的表单。')

/** A field of a form; without more it is a line of text that the user types. */
export const field = (
  attributeCode: string,
  showName: string,
  kind: ControlKind = 'input',
  more: Partial<FormField> = {},
): FormField => ({
  id: `field-${attributeCode || showName}`,
  attributeCode,
  showName,
  dictObjectControlTypeName: kind,
  dictObjectControlTypeId: kind,
  inputIsEdit: 1,
  ...more,
})

/** One that has to be filled in. */
export const needed = { inputIsRequired: 1 }

/** Choices from a dictionary; with a link only those under what the linked field holds. */
export const fromDict = (dictionary: string, inputLinkCode?: string): Partial<FormField> => ({
  dictObjectElementValueTypeId: 'dict',
  inputValueAddress: dictionary,
  inputValueRange: 'value',
  inputLinkCode,
})

endpoint('GET /application/getTableInfo', { for: 'user' }, (caller, sent) => {
  const description = descriptionOf(caller, sent.code)
  const { code, fkSpActivitiModelId } = description.tableInfo
  return { ...description, ...(fkSpActivitiModelId && approvalFor(caller, code, text(sent.id))) }
})

const longestOutsideCall = 10_000

/** The address always comes from the description: a request only chooses between those that it names. */
async function askOutside(caller: Caller, { apiUrl, code, ...record }: Record<string, unknown>) {
  const { beforeUrl, updBeforeUrl } = descriptionOf(caller, code).tableInfo
  const address = [beforeUrl, updBeforeUrl].find((one) => one && one === apiUrl && /^https?:/.test(one))
  if (!address) return refuse('这张表没有登记这个外部地址。')
  const reply = await fetch(address, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ code, ...record }),
    redirect: 'error',
    signal: AbortSignal.timeout(longestOutsideCall),
  })
    .then((response) => response.json() as Promise<{ success?: unknown; message?: unknown }>)
    .catch(() => undefined)
  if (!reply) return refuse('外部系统没有响应，请稍后再试。', 400)
  return reply.success === true ? text(reply.message) : refuse(text(reply.message, '外部系统没有通过这次提交。'), 400)
}

endpoint(
  'POST /application/externalApi',
  { for: 'user', prepare: askOutside, most: 20 },
  (_caller, _sent, _phone, message) => answer(null, message ? { message } : {}),
)
