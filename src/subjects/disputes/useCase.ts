import { ref } from 'vue'
import { useAnswer } from '@/common/use/useAnswer'
import { $http } from '@/services'
import { chosenFor, proposed, type Decision, type ResultForm } from './resultForms'

type Asked = Record<'id' | 'parent_id' | 'violation_type', unknown>

/** What staff need to decide: the work order, the penalties there are, and for senior staff what was decided before. */
export function useCase({ isSenior, targets }: ResultForm, asked: Asked, fill: (begun: Partial<Decision>) => void) {
  const {
    result: order,
    status,
    load: readOrder,
  } = useAnswer(() => $http.get('/complaints/taskComplaintFormInfo', { complaint_form_id: `${asked.id ?? ''}` }))
  const { result: catalogue, load: readCatalogue } = useAnswer(() => $http.post('/customer/service/dist/list'))
  const explanation = ref('')

  async function readFormer() {
    const answer = await $http
      .post('/complaints/punishData', { complaint_form_id: `${asked.parent_id ?? ''}` })
      .catch(() => undefined)
    const records = answer?.success ? (answer.result ?? []) : []
    explanation.value = records[0]?.describes ?? ''
    fill(proposed(records))
  }

  async function load() {
    await Promise.all([readOrder(), readCatalogue()])
    if (isSenior) return readFormer()
    // The reason of a report is what the merchant will be punished for, unless the agent finds another one.
    const reason = `${asked.violation_type ?? order.value?.reason_for_complaint ?? ''}`
    if (targets.length === 1 && reason) fill({ chosen: chosenFor(targets[0], { amounts: {}, violation: reason }) })
  }
  void load()

  return { order, catalogue, explanation, status, load, readOrder }
}
