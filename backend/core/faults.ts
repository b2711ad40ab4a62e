import { msOf } from './clock'

/** How a line misbehaves for the paths that contain `path`, until it is cleared. */
interface Fault {
  path: string
  /** Milliseconds that the answer keeps the phone waiting. */
  late: number
  /** "none": the line breaks; "broken": half an answer that is no JSON; a number: a failure of that status. */
  answer?: 'none' | 'broken' | number
}

let faults: Fault[] = []

export const clearFaults = () => void (faults = [])

export function playFault(path: string, late: string | undefined, answer: Fault['answer']) {
  faults = [...faults.filter((fault) => fault.path !== path), { path, late: late ? msOf(late) : 0, answer }]
  return faults
}

/** What the phone gets instead of the endpoint's answer; undefined when all is well, after the wait. */
export async function faultyAnswer(path: string): Promise<Response | 'none' | undefined> {
  const fault = faults.find((one) => path.includes(one.path))
  if (!fault) return
  await new Promise((resolve) => setTimeout(resolve, fault.late))
  if (fault.answer === 'none') return 'none'
  if (fault.answer === 'broken')
    return new Response('{"success":tr', { headers: { 'Content-Type': 'application/json' } })
  if (!fault.answer) return
  const body = { success: false, code: fault.answer, message: '服务暂时不可用。', result: null }
  return Response.json(body, { status: fault.answer })
}
