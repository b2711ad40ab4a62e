/*
 * Chooses the one card that tells a user where their entry stands, working from the merchant row
 * at the time of the call. The cases are tried in order: no row, fee due, waiting for the audit,
 * rejected. An approved merchant, or one whose change is waiting, matches none and gets no card.
 */
import { entryStates as states } from '../../../contract/merchants'
import { before } from '../../core/clock'
import { standingCard } from '../messages/processingCards'
import { refusalOf } from './entry'
import { merchantRow } from './merchants'
import { pathOf } from '../messages/pagePaths'

const picture = { profile_picture: '/static/images/pages_task/grRuzhu.png' }
const wizard = (step: { status?: 0; completeIndex?: number } = {}) =>
  pathOf(['settledMerchant', { source: 'message', ...step }])

/** How far somebody has come on the way to being a merchant, from the offer to the decision. */
standingCard('merchantEntry', ({ id }) => {
  const merchant = merchantRow(id)
  if (!merchant)
    return {
      ...picture,
      can_wait: 1,
      title: '也想发布工作？成为商家',
      task_content: '有产品要推广、有活儿要找人做？个人或企业都可以入驻，平台帮您找到合适的达人。',
      button_name: '了解入驻',
      button_path: '/pages_task/registrationProcess/merchantEnter',
      result_verification_method: '1',
      // A newcomer reads the welcome first.
      task_start_time: before('1m'),
    }
  // Must come before the test for the applied state: an unpaid entry is in that state too, and
  // would be told that its audit is under way.
  if (merchant.is_fee_due)
    return {
      ...picture,
      about: 'fee',
      title: '还差一步：支付入驻费用',
      task_content: '您的入驻资料已经保存，支付费用后就会提交审核。',
      button_name: '去支付',
      button_path: wizard(),
    }
  if (merchant.state === states.applied)
    return {
      ...picture,
      about: `audit ${merchant.version}`,
      title: '商家入驻正在审核',
      task_content:
        '您的入驻申请已经提交，客服会在24小时内审核，结果会在这里告诉您。超过时间还没有结果的话，可以联系客服。',
      button_name: '联系客服',
      button_path: '/pages_mine/aboutUs/problemIndex',
      result_verification_method: '1',
    }
  // Holds for a refused change as well as a refused entry. The version in `about` tells one
  // refusal from the next, as in "rejected 3" and "rejected 5".
  if (merchant.state === states.rejected)
    return {
      ...picture,
      about: `rejected ${merchant.version}`,
      title: '商家入驻审核未通过',
      task_content: refusalOf(merchant),
      button_name: '重新提交',
      button_path: wizard({ status: 0, completeIndex: 1 }),
    }
})
