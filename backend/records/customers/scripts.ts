import type { Script } from '../../../contract/customers/followUps'

/** The rules that ask partners to speak with customers, by the ids that their cards carry. */
export const triggers = {
  visit: '2121133826692165701',
  evaluation: '2121133826692165702',
  newcomer: '2121133826692165703',
}

type Lines = [when: string, say: string][]

const greetings: Lines = [
  ['第一次联系', '您好，我是您的专属健康顾问，平时有任何关于产品和健康的问题，都可以直接找我。'],
  ['很久没有联系', '好久没联系啦！最近身体怎么样？换季要注意保暖，有需要随时跟我说。'],
]

const groups: Record<string, Record<string, Lines>> = {
  [triggers.visit]: {
    问候: greetings,
    使用回访: [
      ['用了一周左右', '产品收到一周啦，喝着还习惯吗？建议早餐后温水冲服，坚持两周感受会更明显。'],
      ['说没什么感觉', '每个人的吸收不一样，您把平时的饮食和作息告诉我，我帮您调整一下用法。'],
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
    了解需求: [['刚刚注册', '欢迎您！您最近比较关注哪方面的健康？睡眠、肠胃还是体重？我给您推荐合适的。']],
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
