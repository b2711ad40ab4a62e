import { addressOf, hasPictureForm } from '@/common/util/fileAddress'
import { storage } from '@/platform/storage'
import { $http } from '@/services'
import { escapeQuotes } from '@contract/tasks/stepList'
import type { FeedbackStep } from '@contract/tasks/steps'

interface Files {
  /** The record that they lie under. */
  place: string
  kind?: 'picture' | 'video'
}

const kinds: Partial<Record<string, Files>> = {
  图片: { place: 'img', kind: 'picture' },
  视频: { place: 'video', kind: 'video' },
}
/** As the records of this version hold them. */
const asPictures = (files = '') =>
  files
    .split(',')
    .map((file) => (hasPictureForm(file) ? addressOf.picture(file) : file))
    .join()
const guest = () => storage.get('tourist_pattern') ?? ''

/** How the page of a talent's work differs by the version of its task. */
export const workVersions = {
  current: {
    task: (taskId: string) => $http.get('/user/tasks/getTaskInfo', { taskId }),
    take: (feedbackId: string) => $http.get('/user/tasks/getMyTaskInfo', { feedbackId }),
    filesOf: (feedbackId: string, _step: FeedbackStep, at: number): Files => ({ place: `${feedbackId}new${at}` }),
    /** What stands in place of a step's number. */
    nameOf: (_step: FeedbackStep): string | undefined => undefined,
    missing: (_step: FeedbackStep, at: number) => `第${at + 1}步不能为空`,
    handIn: (feedbackId: string, steps: FeedbackStep[], _account: string) =>
      $http.post('/user/tasks/feedBack/submitInfo', {
        feedbackId,
        feedback_content_and_attachment: JSON.stringify(
          steps.map((step) => ({ ...step, feedbackVal: escapeQuotes(step.feedbackVal ?? '') })),
        ),
        tourist_pattern: guest(),
      }),
    words: { first: '提交', again: '重新提交' },
    /** Whether it tells when the work was handed in. */
    isDated: false,
  },
  /** One text and files, sent with fields of their own. */
  first: {
    task: (taskId: string) => $http.get('/user/tasks/findTaskInfo', { taskId }),
    take: (feedbackId: string) => $http.get('/user/tasks/findMyTaskInfo', { feedbackId }),
    filesOf(feedbackId: string, { content }: FeedbackStep): Files {
      const { place = '', kind } = kinds[content] ?? {}
      return { place: feedbackId + place, kind }
    },
    nameOf: ({ content }: FeedbackStep): string | undefined => content,
    missing: ({ content }: FeedbackStep) => `${content}不能为空！`,
    handIn(feedbackId: string, steps: FeedbackStep[], third_party_platform_account: string) {
      const [content = '', pictures, material_video_attachment = ''] = steps.map(({ feedbackVal }) => feedbackVal)
      return $http.post('/user/tasks/updateUserSubmitInfo/new', {
        feedbackId,
        content,
        material_video_attachment,
        third_party_platform_account,
        attachment: asPictures(pictures),
        task_feedback: content,
        tourist_pattern: guest(),
      })
    },
    words: { first: '发送', again: '重新发送' },
    isDated: true,
  },
}
export type WorkVersion = keyof typeof workVersions
