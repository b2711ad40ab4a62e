/*
 * Pins the wording for pending files: counts are summed, and failures add a hint.
 */
import { expect, it } from 'vitest'
import { filesProblem } from './useFiles'

it.each([
  [{ underWay: 0, failed: 0 }, ''],
  [{ underWay: 2, failed: 0 }, '还有2个文件未上传完'],
  [{ underWay: 1, failed: 2 }, '还有3个文件未上传完，失败的请重试或删除'],
])('%o is told as "%s"', (pending, problem) => expect(filesProblem(pending)).toBe(problem))
