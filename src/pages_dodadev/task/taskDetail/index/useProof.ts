import { computed, shallowRef } from 'vue'
import { useAnswer } from '@/common/use/useAnswer'
import type { Opening } from '@/components/describedForm/state'
import { $http, $message, $store, getStoredUserInfo } from '@/services'
import type { PointsTask, PointsTaskProof } from '@contract/tasks/points'

/** The user's own part in a points task: the claim, and what is handed in for it. */
export function useProof(taskId: string, task: () => PointsTask | undefined) {
  const { id: userid = '', realname: name = '', phone: phone_number = '' } = getStoredUserInfo()
  const about = { fk_bu_integral_task_id: taskId }

  const proofs = useAnswer(() => $http.post('/space/station/user/task/info', { ...about, code: 'RWPZSH' }))
  const stateData = computed(() => proofs.result.value?.[0])
  const form = useAnswer(() => $http.get('/application/getTableInfo', { code: 'RWPZJLB', id: taskId }))

  const ownFields = () => ({ userid, name, phone_number, task_type: task()!.task_type, title: task()!.title })

  /** Whether the server has the record in this state. */
  async function reaches(state: PointsTaskProof['state']) {
    await proofs.load()
    void $store.space.getMyTaskList().catch(() => {})
    return stateData.value?.state === state
  }

  async function claim() {
    $message.loading()
    try {
      const check = await $http.post('/space/station/check/task', { ...about, code: 'LQRW' })
      if (!check.success) return false
      const added = await $http.post('/application/add', { ...about, ...ownFields(), state: '已领取', code: 'LQRW' })
      return added.success && !!added.result && (await reaches('已领取'))
    } finally {
      $message.loaded()
    }
  }

  const opening = shallowRef<Opening>()
  /** Pictures that were sent back are no proof any more: the form begins without them. */
  async function openForm() {
    if (!form.result.value) await form.load()
    const info = form.result.value
    const { voucher_picture: _, ...known } = stateData.value!
    if (info) opening.value = { info, view: 'edit', record: { ...ownFields(), ...known, ...about, state: '待审核' } }
  }

  /** The form has been saved. Answers whether the proof now waits for its review. */
  async function setState() {
    const record = { ...ownFields(), id: stateData.value!.id, state: '待审核', code: 'RWPZJLB' }
    // What has become of it is read next, whatever is answered here.
    await $http.post('/application/edit', record).catch(() => {})
    return reaches('待审核')
  }

  return {
    stateData,
    status: proofs.status,
    load: () => Promise.all([proofs.load(), form.load()]),
    claim,
    opening,
    openForm,
    setState,
  }
}
