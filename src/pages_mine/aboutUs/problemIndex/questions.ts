import { payoutHours } from '@contract/money'

/** What people ask most, with what they are answered. */
export const questions = [
  {
    question: '提现后多久到账？',
    answer: `提现到支付宝一般在${payoutHours.alipay}小时内到账，到银行卡在${payoutHours.bankCard}小时内，高峰期可能会有延迟。因第三方审核导致的延迟，将在7到10个工作日内处理完成。`,
  },
  {
    question: '新手如何通过工作赚钱？',
    answer:
      '新手先按照Tarvo合伙的要求完成新手工作，累计可赚约100元。之后报名商家发布的有偿工作，等待商家通过，按要求完成工作并提交商家需要的反馈即可。',
  },
  {
    question: '完成工作后会不会拿不到酬劳？',
    answer:
      '每个有偿工作在发布时，商家都已支付等额的保证金，按要求完成就能拿到酬劳。如果商家没有及时结算，请向您的专属HR反映。',
  },
]
