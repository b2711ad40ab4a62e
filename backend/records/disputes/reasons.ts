import { endpoint } from '../../core/endpoint'
import { text } from '../../core/read'

/** What each side can have done wrong, under the `type` that asks for it. */
const reasons = {
  '-1': ['要求缴纳押金', '私下交易', '索要个人信息', '虚假工作', '内容违法违规', '其他'],
  '-2': ['未按约定结算', '恶意退回反馈', '工作要求与描述不符', '态度恶劣', '其他'],
  '-3': ['抄袭或非首发', '反馈内容不实', '发布后删除', '态度恶劣', '其他'],
}

const choices = (type: string) =>
  Object.entries(reasons).flatMap(([known, names]) =>
    known === type ? names.map((name) => ({ value: name, name })) : [],
  )

export const violations = { report: choices('-1'), ofMerchants: choices('-2'), ofTalents: choices('-3') }

endpoint('POST /customer/service/complaint/type', { for: 'user' }, (_, sent) => choices(text(sent.type)))
