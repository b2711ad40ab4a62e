/*
 * Lists courses by category, classroom and stage, opens a single one and switches a reader's like
 * on and off. The list and the single course share the columns in `row`, so both count likes the
 * same way, and both have to bind the reader's id before their other values. A like is nothing but
 * a row in `course_likes`: its presence is the reader's like, and the number of rows is added to
 * the likes from earlier.
 */
import { schoolCategory, everyStage, textCourse, type Course, type CourseRow } from '../../../contract/learning/courses'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { page, text, whole } from '../../core/read'
import { schema } from '../../core/schema'
import { table } from '../forms/tables'

/**
 * Courses of the school, by the kind of work and the level they are made for. A task can ask its talents to take one
 * first.
 */
schema('courses', [
  `CREATE TABLE courses (
    id TEXT PRIMARY KEY,
    create_time TEXT NOT NULL,
    title TEXT NOT NULL,
    video_url TEXT NOT NULL DEFAULT '',
    classroom_types INTEGER NOT NULL DEFAULT 1,
    course_category_value INTEGER NOT NULL DEFAULT 16,
    course_stage_value INTEGER NOT NULL,
    course_level INTEGER NOT NULL
  ) STRICT`,

  `ALTER TABLE courses ADD COLUMN picture TEXT NOT NULL DEFAULT '';
  ALTER TABLE courses ADD COLUMN avatar TEXT NOT NULL DEFAULT '';
  ALTER TABLE courses ADD COLUMN video_author TEXT NOT NULL DEFAULT '';
  ALTER TABLE courses ADD COLUMN article_content TEXT NOT NULL DEFAULT '';
  ALTER TABLE courses ADD COLUMN graphic_images TEXT NOT NULL DEFAULT '';
  ALTER TABLE courses ADD COLUMN link TEXT NOT NULL DEFAULT '';
  ALTER TABLE courses ADD COLUMN msg TEXT NOT NULL DEFAULT '';
  -- From before people could like courses here.
  ALTER TABLE courses ADD COLUMN earlier_likes INTEGER NOT NULL DEFAULT 0;
  CREATE TABLE course_likes (
    course_id TEXT NOT NULL REFERENCES courses (id) ON DELETE CASCADE,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    PRIMARY KEY (course_id, user_id)
  ) STRICT, WITHOUT ROWID`,
])

table('SPGL', {
  table: 'courses',
  columns: [
    'create_time',
    'title',
    'video_url',
    'classroom_types',
    'course_category_value',
    'course_stage_value',
    'course_level',
  ],
  owner: () => ({}),
  open: true,
})

/** What lists tell, for the reader whose id is bound first. */
const row = `id, title, iif(video_url = '', '${textCourse}', '2') AS type_work, picture, avatar, video_author, video_url,
  earlier_likes + (SELECT count(*) FROM course_likes WHERE course_id = courses.id) AS number_likes,
  EXISTS (SELECT 1 FROM course_likes WHERE course_id = courses.id AND user_id = ?) AS is_like_click`

// Values are bound in the order of the question marks: the one inside `row` comes first, then
// category and classroom, then the stage twice. For stage 4 the comparison with `everyStage` fails
// and course_stage_value = 4 decides; for `everyStage` itself the first comparison is true and
// lets each stage through. The stage is bound as text for that first comparison, and SQLite turns
// it into a number beside the INTEGER column.
endpoint('GET /userClass/learn/getCoursesList', { for: 'everybody' }, (caller, sent) =>
  page<CourseRow>(
    sent,
    `SELECT ${row} FROM courses
     WHERE course_category_value = ? AND classroom_types = ? AND (? = '${everyStage}' OR course_stage_value = ?)
     ORDER BY create_time DESC, id DESC`,
    caller?.id ?? '',
    whole(sent.type, schoolCategory),
    whole(sent.classroom_types, 1),
    text(sent.stage, everyStage),
    text(sent.stage),
  ),
)

// An unknown id is answered with null, not refused. Title and picture go out twice, the second
// time as video_type_name and img_url.
endpoint('GET /userClass/learn/coursesInfo', { for: 'everybody' }, (caller, sent) => {
  const course = db.one<Course>(
    `SELECT ${row}, article_content, graphic_images, create_time, link, msg, picture AS img_url, title AS video_type_name
     FROM courses WHERE id = ?`,
    caller?.id ?? '',
    text(sent.id),
  )
  return course ?? null
})

endpoint('POST /userClass/learn/isLikeClick', { for: 'user' }, ({ id }, sent) => {
  const course = text(sent.id)
  // Has to come before the switch: a like for a course that doesn't exist would otherwise reach
  // the insert.
  if (!db.one('SELECT 1 FROM courses WHERE id = ?', course)) refuse('没有找到这门课程，可能已经下架。')
  // The delete finds out and acts in one step. It removes one row if the user liked the course and
  // none if not, and only then is a row inserted, so the insert can't meet its own primary key.
  const unliked = db.run('DELETE FROM course_likes WHERE course_id = ? AND user_id = ?', course, id)
  if (!unliked) db.insert('course_likes', { course_id: course, user_id: id })
  return unliked ? '已取消点赞' : '点赞成功'
})
