import type { Endpoint, PageRequest, PageResult } from '../envelope'

/** Which courses a list holds: those of the platform, or those of experienced users. */
export const classrooms = { official: 1, experienced: 2 } as const
export type Classroom = (typeof classrooms)[keyof typeof classrooms]

/** All courses of the school; other categories belong to other programs. */
export const schoolCategory = 16
/** Asks for the courses of every stage. */
export const everyStage = 'system'

/** A course to read; any other one is a video. */
export const textCourse = '1'

/** A course as lists tell it. */
export interface CourseRow {
  id: string
  title: string
  type_work: string
  picture: string
  /** Picture of the author. */
  avatar: string
  video_author: string
  video_url: string
  number_likes: number
  /** 1 while whoever asks likes it. */
  is_like_click: number
}

export interface Course extends CourseRow {
  /** HTML. */
  article_content: string
  /** Comma-joined addresses. */
  graphic_images: string
  create_time: string
  /** A page on the web that belongs to the course. */
  link: string
  /** What stands under the video. */
  msg: string
  /** Shown until the video starts, and how the player calls it. */
  img_url: string
  video_type_name: string
}

interface CoursesRequest extends PageRequest {
  type: number
  stage: string | number
  classroom_types: Classroom
}

export interface CoursesApi {
  'GET /userClass/learn/getCoursesList': Endpoint<CoursesRequest, PageResult<CourseRow>>
  /** Nothing for a course that is gone. */
  'GET /userClass/learn/coursesInfo': Endpoint<{ id: string }, Course | null>
  /** Likes the course, or takes it back; answers what to tell the user. */
  'POST /userClass/learn/isLikeClick': Endpoint<{ id: string }, string>
}

declare module '../envelope' {
  interface Api extends CoursesApi {}
}
