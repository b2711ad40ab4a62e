import { storage } from '@/platform/storage'

declare module '@/platform/storage' {
  interface StoredValues {
    /** Which course the user has begun (1) or ceased (-1) to like, for the list that still shows the old count. */
    refreshSchool: { id: string; type: 1 | -1 }
  }
}

const asNumber = (count: unknown) => Number(count) || 0

/** Tells the list how the likes of a course have changed since it was opened. */
export function setRefresh(id: string, atLoad: unknown, now: unknown) {
  const change = Math.sign(asNumber(now) - asNumber(atLoad))
  if (change) storage.set('refreshSchool', { id, type: change as 1 | -1 })
  else storage.remove('refreshSchool')
}

interface Liked {
  number_likes: number
  is_like_click: number
}

/** The same course after a tap on its heart. */
export const toggled = <Course extends Liked>(course: Course): Course => {
  const liked = course.is_like_click === 1
  return { ...course, is_like_click: liked ? 0 : 1, number_likes: asNumber(course.number_likes) + (liked ? -1 : 1) }
}
