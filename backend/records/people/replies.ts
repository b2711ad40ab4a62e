import { messageKinds } from '../../../contract/messages'
import type { PlainPage } from '../../../contract/pageParameters'
import { notifyUser } from '../messages/notifications'

/** The platform has answered somebody, who finds it among what they have written so far. */
export const tellReply = (userId: string, title: string, content: string, page: PlainPage) =>
  notifyUser(userId, {
    kind: messageKinds.user,
    title,
    content,
    door: ['查看详情', page],
    card: { profile_picture: '/static/images/pages_mine/kf.png' },
  })
