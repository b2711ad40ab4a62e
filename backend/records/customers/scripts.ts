import type { Script } from '../../../contract/customers/followUps'

/** The rules that ask partners to speak with customers, by the ids that their cards carry. */
export const triggers = {
  visit: '2121133826692165701',
  evaluation: '2121133826692165702',
  newcomer: '2121133826692165703',
}

type Lines = [when: string, say: string][]

const greetings: Lines = [
  ['第一次联系', '您好，我是Tarvo合伙的合伙人，以后由我为您服务。产品怎么用、订单到哪里了，都可以直接问我。'],
  ['很久没有联系', '好久没联系啦！最近身体怎么样？换季要注意保暖，有需要随时跟我说。'],
]

const groups: Record<string, Record<string, Lines>> = {
  [triggers.visit]: {
    问候: greetings,
    使用回访: [
      ['用了一周左右', '产品收到一周啦，用着还习惯吗？使用方法以包装说明为准，有不清楚的随时问我。'],
      ['说没什么感觉', '每个人的感受不一样。您先按包装上的说明使用，身体有不适请停用并咨询医生。'],
    ],
    复购: [['快要用完了', '按用量算，您的产品大概还能用三天。需要我帮您留一份吗？现在下单后天就能到。']],
  },
  [triggers.evaluation]: {
    邀请评价: [
      ['用了两周以上', '您用了两周啦，方便说说感受吗？几句话就好，对我帮助很大。'],
      ['不太满意', '谢谢您坦诚告诉我。具体是哪里不合适？我马上反馈，并帮您处理。'],
    ],
  },
  [triggers.newcomer]: {
    问候: greetings,
    了解需求: [['刚刚注册', '欢迎您！您平时想买些什么，自己用还是送人？我给您推荐合适的。']],
  },
}

/** The texts that fit a card's rule, all of them first and then by their groups. */
export function scripts(triggerId: string): Record<string, Script[]> {
  const found = Object.entries(groups[triggerId] ?? {}).map(([name, lines]): [string, Script[]] => [
    name,
    lines.map(([communication_scenario, script_content], at) => ({
      id: `${triggerId}${name}${at}`,
      communication_scenario,
      script_content,
    })),
  ])
  return found.length ? { 全部: found.flatMap(([, list]) => list), ...Object.fromEntries(found) } : {}
}
