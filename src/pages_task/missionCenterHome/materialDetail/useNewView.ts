/*
 * Lets a merchant add a video or a set of pictures to a group. A tap waits for the merchant's
 * record, holds the group's count against the limit of the membership, and then either opens the
 * chooser, offers a membership or says that the group is full. What was uploaded is saved as a new
 * material through the confirmed intention, and the caller's callback runs after a success as well
 * as when no answer came.
 */
import { isNoAnswer } from '@/common/service/http'
import { useIntention } from '@/common/use/useIntention'
import { useSubmit } from '@/common/use/useSubmit'
import { chooseAndUpload, filesOf } from '@/common/util/uploadFile'
import { showModal } from '@/platform/overlay'
import { onShow } from '@/platform/page'
import { $http, $message, $Router } from '@/services'
import { useMerchantRecord } from '@/subjects/tasks/merchant/useMerchantRecord'
import { materialKinds, materialLimits as limits } from '@contract/materials'

/**
 * An ordinary merchant at the limit gets 'membership', because buying one would make room; 'full'
 * is for a member, whom nothing more can be offered.
 */
type Outcome = 'room' | 'membership' | 'full'

/** Whether a group takes another video or picture set. */
function roomFor(views: number, memberStatus: number): Outcome {
  if (memberStatus) return views < limits.views.member ? 'room' : 'full'
  return views < limits.views.ordinary ? 'room' : 'membership'
}

/** Adds a video or a set of pictures to a group, as long as the merchant's membership allows more. */
export function useNewView(id: string, views: () => number, added: () => unknown) {
  const { merchant, standing, load } = useMerchantRecord()
  // Whoever comes back from buying a membership has it.
  let merchantKnown: Promise<unknown> | undefined
  onShow(() => void (merchantKnown = load()))
  const { confirmed } = useIntention()

  async function offerMembership() {
    const { id: userId, end_time, is_it_a_member } = merchant.value ?? {}
    const content = `普通用户只能增加${limits.views.ordinary}条视频\n加入VIP会员可以添加更多视频`
    const { confirm } = await showModal({ content, cancelText: '确认', confirmText: '去成为VIP' })
    if (confirm) $Router.push({ name: 'merchantVip', params: { end_time, is_it_a_member, userId } })
  }

  const { busy, submit } = useSubmit(async (kind: 'video' | 'picture') => {
    // The record has to be in before a limit is picked, or a member could be measured by the
    // ordinary one. If that load rejects, the tap ends here and nothing is chosen.
    await merchantKnown
    const room = roomFor(views(), standing.value.memberStatus)
    if (room === 'membership') await offerMembership()
    if (room === 'full') $message.error(`VIP商家视频和图片总数量最多${limits.views.member}个!`)
    if (room !== 'room') return false
    return pick(kind)
  })

  function pick(kind: 'video' | 'picture') {
    const isVideo = kind === 'video'
    const target = filesOf(`${id}${kind}`)
    // Not awaited, so the submit is over as soon as the chooser has been started, and a failure of
    // the choosing, upload or saving ends in the catch below instead of in useSubmit.
    void chooseAndUpload(isVideo ? 'video' : 'image', target, isVideo ? 1 : limits.pictures)
      .then((material_content) => {
        const view = {
          material_product_id: id,
          type: isVideo ? materialKinds.video : materialKinds.pictures,
          material_content,
        }
        return confirmed(view, (sent) => $http.post('/materialModule/saveMaterial', sent))
      })
      .then(({ success }) => {
        if (!success) return
        $message.toast('素材新增成功')
        void added()
      })
      .catch((reason) => {
        // Without an answer it may be there all the same.
        if (isNoAnswer(reason)) void added()
        else if (typeof reason === 'string' && reason) $message.error(reason)
      })
  }
  return { busy, addView: submit }
}
