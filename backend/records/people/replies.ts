import { messageKinds } from '../../../contract/messages'
import type { PageName } from '../../../contract/pages'
import { notifyUser } from '../messages/notifications'

/** The platform has answered somebody, who finds it among what they have written so far. */
export const tellReply = (userId: string, title: string, content: string, page: PageName) =>
  notifyUser(userId, {
    kind: messageKinds.user,
    title,
    content,
    button: { text: '查看详情', content: page },
    card: { profile_picture: '/static/images/pages_mine/kf.png' },
  })
