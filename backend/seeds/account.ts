/*
 * Seeds what surrounds the sample accounts. One `story` step inserts membership offers and skills,
 * then gives four sample people a skill, medals, a membership extension, selling rights, a store
 * profile and a media account. The `happened` steps after it each carry an age such as '80d' and
 * add app versions, invitations, follows and suggestions. People are found by phone or id and
 * asserted to exist, so the seeds that create them have to come first.
 */
import { relationChanges as changes } from '../../contract/people/relations'
import { mediaPlatforms as platforms } from '../../contract/people/media'
import { offerKinds, usualOffers } from '../../contract/people/memberships'
import type { Duration } from '../core/clock'
import { db } from '../core/database'
import { newId } from '../core/ids'
import { acceptInvitation } from '../records/people/invitations'
import { allowToSell } from '../records/boss/talents'
import { award } from '../records/people/medals'
import { knowMedia } from '../records/people/media'
import { extend } from '../records/people/memberships'
import { changeRegard } from '../records/people/relations'
import { certify } from '../records/people/skills'
import { replyTo, suggest } from '../records/people/suggestions'
import { userByPhone } from '../records/people/users'
import { publishVersion } from '../records/system/appVersion'
import { neighbours } from './home'
import './money'
import { people } from './people'
import { happened, story } from './story'

/** What stands around the accounts: offers, skills, versions, and how people know each other. */

const { talent, merchant, partner, supervisor } = people

/**
 * A skill's position decides its id through `skillId`, so add new ones at the end. Moving the
 * first entry would change which skill the talent is certified for.
 */
const skills: [name: string, price: string, picture: string][] = [
  ['视频剪辑', '19.90', 'camera'],
  ['平面设计', '19.90', 'palette'],
  ['文案写作', '9.90', 'note'],
  ['直播带货', '29.90', 'microphone'],
  ['探店摄影', '19.90', 'storefront'],
]
/**
 * Appends the one-based position, padded to three digits, to a fixed prefix: index 0 ends in 001
 * and index 4 in 005. Fixed ids let `certify` name a skill without looking it up.
 */
const skillId = (at: number) => `1780000000000040${`${at + 1}`.padStart(3, '0')}`

story(() => {
  // Each kind gets its own row for each usual offer, told apart by the kind stored as text in
  // `config_key`. The offer is spread last, so a field of the same name in it would win.
  for (const kind of Object.values(offerKinds))
    for (const offer of usualOffers)
      db.insert('configuration', { id: newId(), type: '会员', config_key: `${kind}`, ...offer })
  skills.forEach(([skill_name, opening_price, picture], at) =>
    db.insert('skills', {
      id: skillId(at),
      skill_name,
      opening_price,
      opened_url: '/static/images/pages_mine/gold_medal.png',
      unopened_url: '/static/images/pages_mine/silver_medal.png',
      skill_image_url: `/static/images/samples/${picture}.png`,
    }),
  )
  certify(talent.id, skillId(0), 3)
  extend('merchants', merchant.id, 20)
  award('merchant', merchant.id, '/static/images/pages_mine/gold_medal.png')
  award('talent', talent.id, '/static/images/pages_mine/silver_medal.png')
  for (const { id } of [partner, supervisor]) allowToSell(id)
  // This step does not insert a store row itself, so the partner must already have one by now;
  // without it, `store.id` below fails.
  const store = db.one<{ id: string }>('SELECT id FROM stores WHERE user_id = ?', partner.id)!
  db.update('stores', store.id, {
    store_name: '一帆好物',
    store_avatar: '/static/images/people/chenyifan.png',
    brief_introduction: '只推荐自己用过的好东西',
  })
  const figures = { fans: 2860, likes: 15_300, works: 47 }
  knowMedia(talent.id, { platform: platforms.douyin, name: '林晓在路上', number: 'linxiao_go', ...figures })
})

const versions: [ago: Duration, version: string, notes: string][] = [
  ['300d', '0.7.0', '### 全新上线\n\n- 发布和领取工作\n- 钱包与提现'],
  ['210d', '0.8.0', '### 更快更稳\n\n- 工作列表加载更快\n- 修复图片偶尔无法上传的问题'],
  ['120d', '0.9.0', '### 商家任务中心\n\n- 批量审核与结算\n- 素材库支持视频'],
  ['30d', '1.0.0', '### 正式版\n\n- 结算进度写得更清楚\n- 可以绑定自媒体账号，查看影响力\n- 帮助与反馈支持上传图片'],
]
for (const [ago, version, notes] of versions) happened(ago, () => publishVersion(version, notes))

/**
 * The `!` is for the type checker only. A phone that belongs to nobody fails later, where the id
 * is read.
 */
const neighbour = (phone: string) => userByPhone(phone)!

happened('80d', () => {
  // The code is read from the talent's staff row when the step runs, so it matches whatever was
  // stored there. Both neighbours below join with this one code.
  const { invitation_code } = db.one<{ invitation_code: string }>(
    'SELECT invitation_code FROM staff WHERE id = ?',
    talent.staffId,
  )!
  for (const phone of [neighbours.hejing, neighbours.mayuanhang]) {
    const { id, staff_id: staffId } = neighbour(phone)
    acceptInvitation({ id, staffId, phone }, invitation_code)
  }
})

const follows: [Duration, phone: string][] = [
  ['70d', partner.phone],
  ['40d', neighbours.suqing],
  ['12d', neighbours.mayuanhang],
  ['3d', neighbours.hejing],
]
// All four follow the same merchant, the oldest 70 days ago and the latest 3 days ago.
for (const [ago, phone] of follows) {
  happened(ago, () => changeRegard('talent', neighbour(phone).id, merchant.id, changes.follow))
}
// One day after 苏晴's follow at 40 days, so these two follow each other while the other three
// follows stay one-sided.
happened('39d', () => changeRegard('merchant', merchant.id, neighbour(neighbours.suqing).id, changes.follow))

happened('15d', () => {
  const id = suggest(talent.id, { feedback_type: '功能建议', feedback_content: '希望钱包账单可以按月份查看。' })
  replyTo(id, '感谢您的建议！账单已支持按月份筛选，请更新到最新版本。')
  suggest(partner.id, { feedback_type: '页面问题', feedback_content: '客户列表的电话号码太小了，出门在外看不清。' })
  const good = suggest(merchant.id, {
    feedback_type: '工作与结算',
    feedback_content: '希望可以给常合作的达人设置默认酬劳，不用每次重填。',
  })
  // Sets the state directly, without a reply. The three suggestions thus end up different: one
  // answered, one untouched and one in state 2.
  db.update('suggestions', good, { state: 2 })
})
