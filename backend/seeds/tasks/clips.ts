/*
 * Sets up one task whose video is put together from ready clips, and brings the sample talent to
 * the point of starting it. Three events an hour apart build on each other: the merchant is given
 * money and submits, the agent approves, the talent applies and is accepted.
 */
import { taskTypes } from '../../../contract/tasks/tasks'
import { topUp } from '../../core/movements'
import { db } from '../../core/database'
import { userByPhone } from '../../records/people/users'
import { apply } from '../../records/tasks/applications'
import { submitNew } from '../../records/tasks/submissions'
import { takes } from '../../records/tasks/takeLife'
import { askTask } from '../../records/tasks/taskLife'
import { people } from '../people'
import { promoter } from '../promotions'
import { happened } from '../story'
import { callerOf } from '../tasks'
import { answer, days, pays, priced, step, work } from './works'

/** Talents make a video of the shop's ready clips in the app, and publish it. The sample talent is about to begin. */

const id = '1780000000000020050'

/**
 * A function, because it reads a product of the shop, which has to be in the database when the
 * event runs.
 */
const video = () => {
  // Sorting by spec_id picks the same product each time the same goods are seeded.
  const { spec_id, goods_name } = db.one<{ spec_id: string; goods_name: string }>(
    'SELECT spec_id, goods_name FROM shop_goods ORDER BY spec_id LIMIT 1',
  )!
  // priced works out its items from the task it is given, so the form is completed first and
  // priced last.
  return priced({
    ...work(
      taskTypes.announcement,
      '脐橙种草视频',
      '在工作详情里用现成的片段合成一条视频，配上音乐和文案后发布。',
      [step('点“制作素材”，选择5到9段片段和喜欢的音乐。', 'camera'), step('下载合成的视频，和文案一起发布到抖音。')],
      [answer('link', '粘贴作品链接。'), answer('files', '上传发布后的截图。')],
    ),
    ...pays(12, 20),
    ...days(20, 30),
    is_register_review: 1,
    platform: 1,
    announcement_requires_conrtent: {
      manufacture: '选择微信分销商品',
      manufacture_index: 2,
      commodity: goods_name,
      commodity_id: spec_id,
      commodity_index: '',
      product_link: '橙心果园 当季脐橙',
    },
  })
}

const merchant = () => callerOf(userByPhone(promoter)!)

happened('8h', () => {
  topUp({ key: 'seed clips', cents: 3000_00, merchant: merchant().id, title: '支付宝充值' })
  submitNew(merchant(), video(), id)
})
happened('7h', () => askTask(callerOf(people.agent), id, 'approve', { version: 1 }))
// apply may give back no take, and then there is nothing to accept.
happened('6h', () => {
  const take = apply(callerOf(people.talent), id, true)
  if (take) takes.pass(take.id, 'accept')
})
