/*
 * Gives the sample merchant three ready answers, with sort counting from 1 in the order they are
 * listed.
 */
import { db } from '../core/database'
import { newId } from '../core/ids'
import { people } from './people'
import { story } from './story'

const phrases = [
  '您好，作品审核通过后24小时内结算，请放心。',
  '样品会在报名通过后的第二天寄出，请留意短信。',
  '拍摄要求都在工作详情里，有不清楚的随时问我。',
]

story(() => {
  phrases.forEach((content, at) =>
    db.insert('quick_replies', { id: newId(), user_id: people.merchant.id, content, sort: at + 1 }),
  )
})
