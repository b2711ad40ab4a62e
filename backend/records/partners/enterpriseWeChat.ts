import { joining } from '../../../contract/partners/accounts'
import { after, before, now, type Duration } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { operator } from '../../core/operator'
import { whole } from '../../core/read'
import { refuse } from '../../core/refuse'
import { schema } from '../../core/schema'
import { dayInWords, momentInWords } from '../messages/notifications'
import { otherApp } from '../messages/otherApps'
import { standingCard, whenGone } from '../messages/processingCards'
import { needUser } from '../people/users'
import { isPartner, needPartner, partnerAccount } from './accounts'
import { monthName, monthSpan } from './months'

/**
 * Which partners have an account in enterprise WeChat, on which their subsidy depends. They have to join the company
 * there as well: until then `entitled_from` is empty, and they get none. The id is that of the staff record.
 */
schema('enterpriseWeChat', [
  `CREATE TABLE enterprise_accounts (
    id TEXT PRIMARY KEY REFERENCES staff (id) ON DELETE CASCADE,
    create_time TEXT NOT NULL
  ) STRICT`,
  `ALTER TABLE enterprise_accounts ADD COLUMN entitled_from TEXT;
  UPDATE enterprise_accounts SET entitled_from = create_time`,
])

interface Account {
  create_time: string
  entitled_from: string | null
}

interface Who {
  staffId: string
}

const { days, lateFee } = joining
const joinWithin: Duration = `${days}d`

const accountOf = ({ staffId }: Who) =>
  db.one<Account>('SELECT create_time, entitled_from FROM enterprise_accounts WHERE id = ?', staffId)
export const hasEnterpriseWeChat = (who: Who) => !!accountOf(who)

/** Whether a month that ended at that moment brings its subsidy. */
export const isEntitled = (who: Who, monthEnd: string) => (accountOf(who)?.entitled_from ?? '9999') <= monthEnd

/** Until when this month's subsidy asks to open one: nobody can once their partner account has ended. */
const lastToOpen = (who: Who) => [monthSpan().to, partnerAccount(who)?.end_time ?? '9'].sort()[0]!

/** What a partner still has to do for this month's subsidy, and until when; nothing once they are entitled to it. */
export function lackOf(who: Who) {
  const account = accountOf(who)
  const { month, to } = monthSpan()
  const lastDay = dayInWords(to)
  const paid = `${monthName(month)}的补贴才会发放`
  if (!account) return `最晚${dayInWords(lastToOpen(who))}开通企业微信，并在${days}天内加入，${paid}`
  if (account.entitled_from) return ''
  const until = after(joinWithin, account.create_time)
  return until > now()
    ? `${momentInWords(until)}前加入企业微信，补贴才会发放`
    : `补贴权限已收回，最晚${lastDay}缴纳${lateFee}元加入企业微信，${paid}`
}

/** Whoever has opened one since then can still join in time: until that is known, their last month isn't settled. */
export const joiningSince = () => before(joinWithin)
export const isJoining =
  'EXISTS (SELECT 1 FROM enterprise_accounts WHERE id = partners.id AND entitled_from IS NULL AND create_time > ?)'

export const openEnterpriseWeChat = ({ staffId }: Who) =>
  void db.run('INSERT OR IGNORE INTO enterprise_accounts (id, create_time) VALUES (?, ?)', staffId, now())

/** Whoever joins in time has been entitled since they opened the account. */
export function joinEnterpriseWeChat(who: Who, fee = 0) {
  const account = accountOf(who) ?? refuse('该用户还没有开通企业微信。')
  if (account.entitled_from) return
  const isLate = after(joinWithin, account.create_time) < now()
  if (isLate && fee !== lateFee) refuse(`开通后超过${days}天才加入，需缴纳${lateFee}元。`)
  db.update('enterprise_accounts', who.staffId, { entitled_from: isLate ? now() : account.create_time })
}

operator(
  'POST partners/PHONE/join',
  `The partner joins enterprise WeChat, after opening the account in the app. Later than ${days} days it costs them: {"fee": ${lateFee}}.`,
  ({ PHONE, fee }) => joinEnterpriseWeChat(needUser(PHONE), whole(fee)),
)

export const hr = { button_name: '联系HR', button_path: '/pages_mine/aboutUs/problemIndex' }

standingCard('enterpriseWeChat', (caller) => {
  const { month, to } = monthSpan()
  // Whoever joins in time is still paid for a month with which their partner account has ended, and goes on.
  const isWaitedFor = (partnerAccount(caller)?.open_month ?? month) < month
  if (!isPartner(caller) && !isWaitedFor) return
  const profile_picture = '/static/images/my/wx.png'
  const account = accountOf(caller)
  if (!account)
    return {
      profile_picture,
      about: month,
      title: '开通企业微信',
      task_content: `${lackOf(caller)}。`,
      task_end_time: lastToOpen(caller),
      button_name: '去开通',
      button_path: '/pages_message/activateWeChat',
    }
  if (account.entitled_from) return
  const until = after(joinWithin, account.create_time)
  if (until > now())
    return {
      profile_picture,
      about: 'join',
      title: `请在${days}天内加入企业微信`,
      task_content: `${momentInWords(until)}前没有加入，保底补贴权限会收回，之后加入要缴纳${lateFee}元。`,
      task_end_time: until,
      button_name: '去加入',
      result_verification_method: '1',
      button_path: otherApp('wxwork://', 'com.tencent.wework'),
    }
  return {
    profile_picture,
    about: `late ${month}`,
    title: '保底补贴权限已收回',
    task_content: `您开通企业微信后没有在${days}天内加入。最晚${dayInWords(to)}缴纳${lateFee}元并加入，${monthName(month)}的补贴才会发放，请联系您的专属HR办理。`,
    task_end_time: to,
    ...hr,
  }
})

whenGone('enterpriseWeChat', ({ about }, caller) => {
  if (about === 'join') joinEnterpriseWeChat(caller)
})

endpoint('POST /tarvoPartner/public/get/User', { for: 'user' }, (caller) => ({
  status: hasEnterpriseWeChat(caller) ? 1 : 0,
}))

endpoint('POST /tarvoPartner/public/addUser', { for: 'user' }, (caller) => {
  needPartner(caller, undefined, 400)
  openEnterpriseWeChat(caller)
  return { errcode: 0, errmsg: '' }
})
