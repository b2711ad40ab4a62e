import { takeStates as states } from '../../../contract/tasks/takes'
import { taskStates } from '../../../contract/tasks/tasks'
import type { Caller } from '../../core/caller'
import { monday, today } from '../../core/clock'
import { db } from '../../core/database'
import { standingCard } from '../messages/processingCards'
import { liveTakeId } from './takes'
import { promotions, takesCounted } from './tasks'

/** Who has a resume is looking for work, unless there is some. */
const isIdle = ({ id }: Caller) =>
  !!db.one('SELECT 1 FROM resumes WHERE user_id = ?', id) &&
  !db.one(
    `SELECT 1 FROM takes WHERE user_id = ? AND recycle_bin = 0
       AND status IN (${states.applied}, ${states.accepted}, ${states.returned})`,
    id,
  )

/** The newest work of this week that somebody can apply for, and how much there is of it. */
const newWorkFor = ({ id, staffId }: Caller) =>
  db.one<{ task_title: string; count: number }>(
    `SELECT task_title, count(*) OVER () AS count FROM tasks
     WHERE task_status = ${taskStates.approved} AND release_time >= ? AND ? BETWEEN start_date AND end_date
       AND merchant_id <> ? AND task_limited_audience = 0 AND task_classification NOT IN (${promotions})
       AND (SELECT work_level FROM staff WHERE id = ?) BETWEEN task_level AND coalesce(nullif(task_skill_level, 0), 99)
       AND ${takesCounted.seats} < employed_num AND ${liveTakeId} IS NULL
     ORDER BY release_time DESC LIMIT 1`,
    ...[monday(), today(), id, staffId, id],
  )

/** Once a week, whoever has nothing to do hears what has come. */
standingCard('newWork', (caller) => {
  const work = isIdle(caller) && newWorkFor(caller)
  return (
    work && {
      about: monday(),
      title: '本周有新的工作在招人',
      task_content: `“${work.task_title}”${work.count > 1 ? `等${work.count}项工作` : ''}正在报名，看看有没有适合您的。`,
      profile_picture: '/static/images/pages_mine/rw.png',
      button_name: '去看看',
      button_path: '/pages_dodadev/dodadevSearch/index',
      result_verification_method: '1',
    }
  )
})
