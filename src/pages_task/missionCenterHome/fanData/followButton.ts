import {
  regardLists as lists,
  relationChanges as changes,
  relationStates as states,
  type RegardedUser,
  type RegardList,
} from '@contract/people/relations'

/** What a tap on the button beside a user does, and what stands on it. */
export function followButton(list: RegardList, { isAttention }: Pick<RegardedUser, 'isAttention'>) {
  if (list === lists.blacklist) return { text: '取消', type: changes.cancel }
  if (Number(isAttention) === states.following) return { text: '互相关注', type: changes.cancel }
  return list === lists.fans ? { text: '回关', type: changes.follow } : { text: '已关注', type: changes.cancel }
}
