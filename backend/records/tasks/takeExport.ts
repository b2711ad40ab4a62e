/*
 * Answers a merchant's request with a spreadsheet of one task's takes. The endpoint finds the task
 * for the caller first, and the sheet is then built from that task's id, one row for each take.
 */
import { merchantTakeNames } from '../../../contract/tasks/takes'
import { endpoint } from '../../core/endpoint'
import { sheets } from '../files/sheets'
import { myTask, takesIn } from './reviews'

/** What all talents of a task have handed in, as an Excel file. */
const columns = [
  { heading: '昵称', width: 14 },
  { heading: '姓名', width: 14 },
  { heading: '状态', width: 14 },
  { heading: '最近更新', width: 18 },
  { heading: '反馈内容', width: 50 },
  { heading: '附件', width: 50 },
  { heading: '视频', width: 50 },
  { heading: '结算金额（元）', width: 16 },
]

/**
 * takesIn answers by the page, so this asks for one of 9999.
 */
const everything = { pageSize: 9999 }

/**
 * The cells follow the order of the columns above. Comma lists are split, so that each file stands
 * by itself.
 */
const takeSheet = sheets('takes', '反馈', columns, (taskId: string) =>
  takesIn(taskId, undefined, everything).records.map((take) => [
    take.nickname,
    take.name,
    merchantTakeNames[take.status],
    take.time,
    take.taskFeedback,
    take.attachment.split(','),
    take.material_video_attachment.split(','),
    Number(take.completionIncome),
  ]),
)

endpoint('GET /task/capital/feedback/export', { for: 'user', most: 10 }, (caller, sent) => {
  const { id, task_number } = myTask(caller, sent.task_id)
  return takeSheet(caller, id, `feedback-${task_number}`)
})
