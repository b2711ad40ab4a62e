import { ref, shallowRef, type Ref } from 'vue'
import type { PagedListState } from '@/common/use/usePagedList'
import { formatNowDateTime } from '@/common/util/dateText'
import { $http, getStoredUserInfo } from '@/services'
import type { CommentReply, Evaluation } from '@contract/tasks/evaluations'
import { newOwnId, withReply } from './thread'

const merchantSide = 2

/** Whoever adds to their own words still speaks to the person whom those answered. */
const respondentOf = (reply: CommentReply) =>
  reply.replyUserUserId === getStoredUserInfo().id
    ? {
        respondentUserId: reply.respondentUserId,
        respondentUserName: reply.respondentUserName,
        respondentUserAvatar: reply.respondentUserAvatar,
      }
    : {
        respondentUserId: reply.replyUserUserId,
        respondentUserName: reply.replyUserUserName,
        respondentUserAvatar: reply.replyUserUserAvatar,
      }

/** Answers to what others have written under an evaluation. They stand there at once. */
export function useReplies(evaluations: PagedListState<Evaluation>, userType: Ref<number>) {
  const replying = ref(false)
  const selected = shallowRef<{ evaluation: Evaluation; reply: CommentReply; to: ReturnType<typeof respondentOf> }>()
  /** What was typed, by the reply that it answers: closing the sheet or a failure loses nothing. */
  const drafts = ref<Record<string, string>>({})

  function answer(evaluation: Evaluation, reply: CommentReply) {
    selected.value = { evaluation, reply, to: respondentOf(reply) }
    drafts.value[reply.id] ??= ''
    replying.value = true
  }

  /** Merchants write under the name and picture of their business. */
  async function writer() {
    const user = getStoredUserInfo()
    const merchant =
      userType.value === merchantSide
        ? await $http.post('/task/public/merchant/info', { id: user.id ?? '' }).catch(() => undefined)
        : undefined
    return {
      replyUserUserId: user.id ?? '',
      replyUserUserName: merchant?.result?.name || (user.realname ?? ''),
      replyUserUserAvatar: merchant?.result?.avatar_url || (user.photo ?? ''),
    }
  }

  async function send() {
    // The sheet is still there while it slides away from a first tap.
    if (!selected.value || !replying.value) return
    replying.value = false
    const { evaluation, reply, to } = selected.value
    const content = drafts.value[reply.id] ?? ''
    const fields = {
      topLevelId: reply.topLevelId || evaluation.id,
      content,
      level: 2 as const,
      ...to,
    }
    const by = writer()
    const result = await $http
      .get('/common/tasks/replyToComplaint', { ...fields, replyContent: content, userType: userType.value, type: 2 })
      .catch(() => undefined)
    // Without an answer it may stand there all the same.
    if (!result) void evaluations.renew()
    if (!result?.success) return
    if (drafts.value[reply.id] === content) drafts.value[reply.id] = ''
    const own = { ...fields, ...(await by), id: newOwnId(), createTime: formatNowDateTime() }
    const current = evaluations.items.value.find(({ id }) => id === evaluation.id) ?? evaluation
    evaluations.change(current, { childPage: withReply(current.childPage, own) })
  }

  return { replying, selected, drafts, answer, send }
}
