import { Ajv, type ErrorObject, type ValidateFunction } from 'ajv'
import { contractSchema, rowsOf } from './contractSchema'
import { endpointNames, inspectAnswers } from '../core/endpoint'
import { note } from './everyAnswer'

const wrong = new Set<string>()

/** "result.records.name is missing", whichever of the records lacks it. */
function told({ instancePath, keyword, params, message }: ErrorObject) {
  const place = instancePath.slice(1).replace(/\/\d+/g, '').replaceAll('/', '.')
  const field = (name: string) => [place, name].filter(Boolean).join('.')
  if (keyword === 'required') return `${field(params.missingProperty)} is missing`
  if (keyword === 'additionalProperties') return `${field(params.additionalProperty)} isn't in the contract`
  return `${place} ${message}`
}

interface TableAnswer {
  result?: { records?: unknown[] } | unknown[] | null
}

/** The whole rows that the service for simple tables has answered with. */
function tableRows(name: string, { result }: TableAnswer, { listFields }: Record<string, unknown>) {
  if (!/\/application\/(list|pageList|queryById|queryByKey|add|edit)$/.test(name) || listFields || !result) return []
  return Array.isArray(result) ? result : (result.records ?? [result])
}

/** From now on each answer that an endpoint gives is held against the contract, and each row against its table's. */
export async function checkAnswers() {
  const { properties = {}, definitions } = await contractSchema()
  wrong.clear()
  const ajv = new Ajv({ strict: false, allErrors: true })
  const checks = new Map<string, ValidateFunction>()
  function hold(name: string, body: unknown) {
    const answer = properties[name]
    // Tests add endpoints and tables of their own.
    if (typeof answer !== 'object') return
    const check = checks.get(name) ?? ajv.compile({ ...answer, definitions })
    checks.set(name, check)
    note(name)
    if (!check(body)) wrong.add(`${name}: ${[...new Set(check.errors?.map(told))].join(', ')}`)
  }
  // Nobody can ask for them yet.
  endpointNames().unbuilt.forEach(note)
  inspectAnswers((name, body, sent) => {
    hold(name, body)
    for (const row of tableRows(name, body, sent)) hold(rowsOf(`${sent.code}`), row)
  })
}

/** Fails the test in which an answer was wrong. */
export function refuseWrongAnswers() {
  const lines = [...wrong]
  wrong.clear()
  if (lines.length) throw new Error(`Answers that break the contract:\n${lines.join('\n')}`)
}
