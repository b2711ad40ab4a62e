import { schema } from '../../core/schema'
import { table } from '../forms/tables'

/** Courses that a task can ask its talents to take first, by the kind of work and the level they are made for. */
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
