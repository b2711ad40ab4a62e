import { isResidentId } from '../../../contract/numbers'
import type { RecognisedItem, RecognisedWords } from '../../../contract/merchants'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { withTheData } from '../../core/memory'
import { operator } from '../../core/operator'
import { text } from '../../core/read'

/**
 * Stands in for the outside service that reads papers. It knows nothing of the picture and answers what the
 * operator has laid down, else the same for each user every time.
 */
let papers: Record<string, string> | 'unreadable' = {}
withTheData(() => (papers = {}))

/** An identity number that can exist, and that no two users share. */
function numberOf(userId: string) {
  const serial = `${BigInt(userId) % 1000n}`.padStart(3, '0')
  return [...'0123456789X'].map((last) => `41010519940316${serial}${last}`).find(isResidentId)!
}

/** Papers know no nicknames. */
const nameOf = (userId: string) =>
  db.one<{ name: string }>(
    'SELECT real_name AS name FROM staff JOIN users ON staff_id = staff.id WHERE users.id = ?',
    userId,
  )?.name || '赵小满'

function read(words: Partial<Record<RecognisedItem, string>>) {
  if (papers === 'unreadable') return refuse('未能识别图片内容，请手动填写或重新上传。', 400)
  const laidDown = papers
  const found = Object.entries(words).map(([item, usual]) => [item, { words: laidDown[item] ?? usual }])
  return JSON.stringify({ words_result: Object.fromEntries(found) } satisfies RecognisedWords)
}

endpoint('GET /task/imageIdentify/idcard', { for: 'user' }, (caller) =>
  read({ 姓名: nameOf(caller.id), 公民身份号码: numberOf(caller.id) }),
)

endpoint('GET /task/imageIdentify/businessLicense', { for: 'user' }, (caller) =>
  read({
    单位名称: '郑州满满生活用品有限公司',
    地址: '郑州市中原区建设路66号',
    社会信用代码: `91410100MA${caller.id.slice(-8)}`,
  }),
)

operator(
  'POST recognition',
  'What papers say from now on: {"姓名": "…", "公民身份号码": "…", "单位名称": "…", "地址": "…", "社会信用代码": "…"}, or {"unreadable": true}; {} for the usual. "fault" makes it slow.',
  (sent) => {
    papers = sent.unreadable
      ? 'unreadable'
      : Object.fromEntries(Object.entries(sent).map(([item, words]) => [item, text(words)]))
    return { papers }
  },
)
