import type { UserSynopsis } from '../../../contract/tasks/resumes'
import { payFree } from '../../../contract/tasks/takes'
import type { Caller } from '../../core/caller'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { text } from '../../core/read'
import { hasComeTo, regard } from '../people/relations'
import { dictText } from '../system/dictionaries'
import { deliveredTo } from './deliveries'
import { averagesOf } from './ratings'
import { defaultResume } from './resumes'
import { personOf } from './reviews'

/** What merchants read about the talents who come to them. */

/** The kinds of work that a talent has been paid for, and how often. */
const experienceOf = (userId: string) =>
  db
    .all<{ task_type: number; count: number }>(
      `SELECT task_type, count(*) AS count FROM takes JOIN tasks ON tasks.id = task_id
       WHERE user_id = ? AND takes.recycle_bin = 0 AND status IN (${payFree.join()})
       GROUP BY task_type ORDER BY count DESC LIMIT 6`,
      userId,
    )
    .map(({ task_type, count }) => ({ name: dictText('dict_jfrw_task_type', task_type), count }))

// The pages show these refusals themselves.
endpoint('GET /resume/firstPartyFindResumeInfoById', { for: 'user' }, (caller, sent) => {
  const { resume_id: _, ...resume } = deliveredTo(caller, sent.copy_resume_id, 400)
  const labelData = experienceOf(resume.user_id).map(({ name, count }) => ({ name, sum: count }))
  const avatar = resume.avatar || personOf(resume.user_id).photo
  return { ...resume, avatar, evaluate_list: averagesOf(resume.user_id), labelData }
})

/** A merchant may look at whoever follows them or has come to them, and at whom they follow themselves. */
const mayLookAt = ({ id: merchant }: Caller, userId: string) =>
  merchant === userId || regard('merchant', merchant, userId) > 0 || hasComeTo(merchant, userId)

type PastTask = UserSynopsis['taskData'][number]

endpoint('GET /resume/findUserSynopsisById', { for: 'user' }, (caller, sent) => {
  const userId = text(sent.user_id)
  if (!mayLookAt(caller, userId)) refuse('您还不能查看该用户的简历。')
  const resume = defaultResume(userId)
  return {
    userInfo: {
      avatar: resume?.avatar || personOf(userId).photo,
      ...(resume && { nickname: resume.nickname, start_time: resume.start_time, end_time: resume.end_time }),
    },
    labelData: experienceOf(userId),
    evaluateList: averagesOf(userId),
    // Work that was rated before its deadline has ended by then.
    taskData: db.all<PastTask>(
      `SELECT task_title, overall AS grade, coalesce(shown_avatar_url, '') AS avatar_url, shown_name AS merchant_name, content AS type_info,
         min(work_end_date, substr(ratings.create_time, 1, 10)) AS work_end_date
       FROM ratings JOIN takes ON takes.id = take_id JOIN tasks ON tasks.id = task_id
         JOIN merchants ON merchants.id = takes.merchant_id
       WHERE ratings.user_id = ? ORDER BY ratings.create_time DESC LIMIT 50`,
      userId,
    ),
  }
})
