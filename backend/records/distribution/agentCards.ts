/*
 * Four standing cards are registered here for a user who works with influencers: the way into the
 * distribution centre, the call for missing UIDs, the videos still owed, and the offer to pay for
 * a refused sample. The callbacks read the present rows for the caller and write nothing, so a
 * card follows from the state of the cooperation, the work or the order. A callback gives nothing,
 * one card or a list, and in lists `about` ties a card to its row.
 */
import { cooperation } from '../../../contract/distribution/experts'
import {
  sampleStates as states,
  sampleWorkStates as workStates,
  videoDays,
} from '../../../contract/distribution/samples'
import { yuan } from '../../core/cents'
import { after, before } from '../../core/clock'
import { db } from '../../core/database'
import { dayInWords, sentence } from '../messages/notifications'
import { standingCard } from '../messages/processingCards'
import { isAgent } from './agents'
import type { OrderRow } from './sampleOrders'
import { pathOf } from '../messages/pagePaths'

/** The way to the influencers, for whoever may work with them. */
standingCard('influencers', (caller) => {
  // The grant's existence counts, not its size: a row with 0 joins a day still passes, and so does
  // a BOSS member without a row.
  if (!isAgent(caller)) return
  return {
    can_wait: 2,
    title: '您的达人分销中心',
    task_content: '邀请达人带货，出单后按比例分成。达人、样品和佣金都在这里。',
    profile_picture: '/static/images/distribution/commission.png',
    button_name: '进入分销中心',
    button_path: '/pages_mine/distribution/index',
  }
})

/** Whoever came from the square brings no commission without a UID, and soon goes back there. */
standingCard('missingUid', ({ id }) => {
  // Ended cooperations and entries without a release date are left out. The order matters, because
  // the first row becomes the one that the card names.
  const waiting = db.all<{ expert: string; name: string; day: string; since: string }>(
    `SELECT id AS expert, talent_nickname AS name, release_date AS day, create_time AS since FROM experts
     WHERE user_id = ? AND collaboration_status = ${cooperation.running} AND release_date IS NOT NULL ORDER BY release_date, id`,
    id,
  )
  const [next] = waiting
  if (!next) return
  // With three entries to be released on the 3rd, 5th and 9th, the title counts 3, while text and
  // end time speak of the 3rd. `latest` is the newest creation time instead, whichever entry that
  // belongs to. A single entry opens its own form, several open the list.
  return {
    latest: waiting
      .map(({ since }) => since)
      .toSorted()
      .at(-1),
    title: waiting.length > 1 ? `请填写${waiting.length}位达人的UID` : '请填写达人UID',
    task_content: `没有UID无法计算佣金。最晚${dayInWords(next.day)}填写，否则“${next.name}”将回到达人广场。`,
    task_end_time: `${next.day} 23:59:59`,
    profile_picture: '/static/images/distribution/commission.png',
    button_name: '去填写',
    button_path: pathOf(waiting.length > 1 ? ['expert', {}] : ['addExpert', { isuid: '1', id: next.expert }]),
  }
})

/** What the agent still owes for samples that have arrived. What was returned has no end. */
standingCard('sampleVideo', ({ id }) =>
  db
    .all<{ id: string; status: number; product_name: string; reason: string; time: string; cents: number }>(
      `SELECT id, status, product_name, reason_for_failure AS reason, create_time AS time, cents FROM sample_works
       WHERE user_id = ? AND (status = ${workStates.returned} OR status = ${workStates.open} AND create_time > ?)`,
      id,
      before(`${videoDays}d`),
    )
    .map(({ id: about, status, product_name, reason, time, cents }) => {
      // AND binds before OR in the query, so the limit of `videoDays` holds for open works, and
      // returned ones come through at whatever age.
      const isReturned = status === workStates.returned
      // The end is counted from the work's creation, not from now, with the same `videoDays` that
      // the query uses.
      return {
        about,
        title: isReturned ? '请修改带货视频' : '请上传带货视频',
        task_content: isReturned
          ? `“${product_name}”：${sentence(reason)}`
          : `达人已签收“${product_name}”。请在${videoDays}天内上传带货视频，审核通过后可得${yuan(cents)}元。`,
        task_end_time: isReturned ? null : after(`${videoDays}d`, time),
        profile_picture: '/static/images/distribution/commission.png',
        button_name: '去上传',
        button_path: pathOf(['sampleFeedback', { id: about }]),
      }
    }),
)

/** A sample that staff won't send for free can be paid for, until it was or the influencer has gone. */
standingCard(
  'paidSample',
  ({ id }) =>
    db
      .all<OrderRow>(
        `SELECT sample_orders.* FROM sample_orders JOIN experts ON experts.id = expert_id
       WHERE sample_orders.user_id = ? AND order_status = ${states.refused} AND payment_time = '' AND review_time > ?
         AND collaboration_status = ${cooperation.running} AND NOT EXISTS (
           SELECT 1 FROM sample_orders AS later WHERE later.user_id = sample_orders.user_id AND later.cents > 0
             AND later.expert_id = sample_orders.expert_id AND later.product_id = sample_orders.product_id
             AND later.create_time > sample_orders.create_time
         ) ORDER BY sample_orders.id DESC`,
        id,
        before('14d'),
      )
      .map(({ id: about, platform, product_id, product_name, expert_id, exexpert_nickname, work_sample_type }) => ({
        about,
        title: '可以先自费寄样',
        task_content: `“${product_name}”的免费寄样没有通过审核。您可以先付样品费用，“${exexpert_nickname}”通过专属链接出单后全额返还。`,
        profile_picture: '/static/images/distribution/commission.png',
        button_name: '去下单',
        button_path: pathOf([
          'myOrder',
          { id: product_id, platform: `${platform}`, talent_id: expert_id, work_sample_type },
        ]),
        result_verification_method: '1',
      })),
  () => 3,
)
