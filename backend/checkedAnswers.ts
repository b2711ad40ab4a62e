import { Ajv, type ErrorObject, type ValidateFunction } from 'ajv'
import { contractSchema } from './contractSchema'
import { inspectAnswers } from './core/endpoint'

const wrong = new Set<string>()

/** "result.records.name is missing", whichever of the records lacks it. */
function told({ instancePath, keyword, params, message }: ErrorObject) {
  const place = instancePath.slice(1).replace(/\/\d+/g, '').replaceAll('/', '.')
  const field = (name: string) => [place, name].filter(Boolean).join('.')
  if (keyword === 'required') return `${field(params.missingProperty)} is missing`
  if (keyword === 'additionalProperties') return `${field(params.additionalProperty)} isn't in the contract`
  return `${place} ${message}`
}

/** From now on each answer that an endpoint gives is held against the contract. */
export async function checkAnswers() {
  const { properties = {}, definitions } = await contractSchema()
  wrong.clear()
  const ajv = new Ajv({ strict: false, allErrors: true })
  const checks = new Map<string, ValidateFunction>()
  inspectAnswers((name, body) => {
    const answer = properties[name]
    // Tests add endpoints of their own.
    if (typeof answer !== 'object') return
    const check = checks.get(name) ?? ajv.compile({ ...answer, definitions })
    checks.set(name, check)
    if (!check(body)) wrong.add(`${name}: ${[...new Set(check.errors?.map(told))].join(', ')}`)
  })
}

/** Fails the test in which an answer was wrong. */
export function refuseWrongAnswers() {
  const lines = [...wrong]
  wrong.clear()
  if (lines.length) throw new Error(`Answers that break the contract:\n${lines.join('\n')}`)
}
