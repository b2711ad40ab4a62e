import { mostReleases, releaseProblem, tooManyReleases } from '../../../contract/tasks/checks'
import { publicationTypes, type ScheduledRelease } from '../../../contract/tasks/tasks'
import { after, msAt, now } from '../../core/clock'
import { db } from '../../core/database'
import { newId } from '../../core/ids'
import { fields, list, text, whole } from '../../core/read'
import { refuse } from '../../core/refuse'
import { schema } from '../../core/schema'
import { table } from '../forms/tables'

/** The moments at which scheduled work goes live. One that has passed is no longer here: it has become a task. */
schema('taskReleases', [
  `CREATE TABLE task_releases (
    id TEXT PRIMARY KEY,
    task_id TEXT NOT NULL,
    merchant_id TEXT NOT NULL,
    release_time TEXT NOT NULL
  ) STRICT;
  CREATE INDEX releases_of_task ON task_releases (task_id, release_time);
  CREATE INDEX releases_of_merchant ON task_releases (merchant_id)`,
])

table('RWDSFB', {
  table: 'task_releases',
  columns: ['task_id', 'release_time'],
  owner: ({ id }) => ({ merchant_id: id }),
})

export const releasesOf = (taskId: string) =>
  db.all<ScheduledRelease>(
    'SELECT id, task_id, release_time FROM task_releases WHERE task_id = ? ORDER BY release_time, id',
    taskId,
  )

export const removeRelease = ({ id }: ScheduledRelease) => db.remove('task_releases', id)

export function setReleases(task: { id: string; merchant_id: string }, moments: string[]) {
  db.run('DELETE FROM task_releases WHERE task_id = ?', task.id)
  moments.forEach((release_time) =>
    db.insert('task_releases', { id: newId(), task_id: task.id, merchant_id: task.merchant_id, release_time }),
  )
}

/** What is late comes one day after the other from now on: its merchant pays for each, and didn't want them all at once. */
export function spreadLateReleases(taskId: string) {
  const late = releasesOf(taskId).filter(({ release_time }) => release_time <= now())
  const moments = [...new Set(late.map(({ release_time }) => release_time))]
  for (const { id, release_time } of late)
    db.update('task_releases', id, { release_time: after(`${moments.indexOf(release_time)}d`) })
}

function momentsOf(sent: unknown) {
  try {
    return list(JSON.parse(text(sent) || '[]')).map((release) => text(fields(release).release_time))
  } catch {
    return []
  }
}

/** How the merchant wants the task to go live: `publication_type`, and the moments of a scheduled one. */
export function publicationOf(
  sent: { publication_type?: unknown; publication_json?: unknown },
  endDate: string,
  free = false,
) {
  const types = Object.values(publicationTypes)
  const publication_type = types.find((type) => type === whole(sent.publication_type, -1)) ?? refuse('请选择发布方式！')
  if (publication_type !== publicationTypes.scheduled) return { publication_type, releases: [] }
  const releases = momentsOf(sent.publication_json)
  if (!releases.length) refuse('请选择定时发布时间')
  if (releases.length > mostReleases) refuse(tooManyReleases)
  // Here every calendar has a time of its own, so a moment that stands twice is a slip and not a second task.
  if (free && new Set(releases.map((release) => release.slice(0, 16))).size < releases.length)
    refuse('定时发布时间重复，请更换时间。')
  for (const release of releases) {
    if (release.length !== now().length || !msAt(release)) refuse('定时发布时间无法识别，请重新选择。')
    const problem = releaseProblem(release, now(), endDate, free)
    if (problem) refuse(problem)
  }
  return { publication_type, releases }
}
