import { useSubmit } from '@/common/use/useSubmit'
import { showModal } from '@/platform/overlay'
import { $http } from '@/services'
import { complaintRequests as requests } from '@contract/disputes/complaints'

const questionsFor = (isTalent?: boolean) => {
  const noMore = `${isTalent ? '7天内' : ''}不能就这份工作再次投诉对方`
  return {
    withdrawn: `撤销后${noMore}，确定撤销吗？`,
    solved: `确定投诉的问题已经解决了吗？之后${noMore}。`,
  }
}

/** Whoever has complained ends it. What it is like then is read again, also when the answer gets lost. */
export function useEndComplaint() {
  const { busy, submit: end } = useSubmit(
    async (complaintId: string, how: keyof typeof requests, reload: () => unknown, isTalent?: boolean) => {
      if (!(await showModal({ title: '提示', content: questionsFor(isTalent)[how] })).confirm) return false
      return $http
        .get('/common/tasks/changeTaskComplaintStatus', { complaintId, status: requests[how] })
        .finally(reload)
    },
  )
  return { busy, end }
}
