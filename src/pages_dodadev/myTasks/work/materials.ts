/*
 * Works out what a task gives a talent to work with and how its files are presented. `materialsOf`
 * picks attachments, link, combination or goods by the task's type and leaves the others empty;
 * `fileLook` derives a name, an icon and whether to show the file itself from its address.
 */
import { fileKind, type FileKind } from '@/common/util/fileAddress'
import { readFiles } from '@/components/uploader/uploadedFile'
import { detailsToRead } from '@/subjects/tasks/stepText'
import { is } from '@contract/tasks/budget'
import type { AnnouncementRequirements, DistributionRequirements, PromotionRequirements } from '@contract/tasks/steps'
import type { TaskFeedback } from '@contract/tasks/takes'
import { taskTypes, type Task } from '@contract/tasks/tasks'

const names = { image: '图片素材', video: '视频素材', doc: '文档素材', zip: '压缩包素材', other: '其他素材' }
type Kind = keyof typeof names

/**
 * File kinds without an entry end as 'other' in `fileLook`.
 */
const kinds: Partial<Record<FileKind, Kind>> = {
  picture: 'image',
  video: 'video',
  document: 'doc',
  text: 'doc',
  sheet: 'doc',
  archive: 'zip',
}

/** How a file that the merchant hands over is drawn. */
export function fileLook(address: string) {
  // A sheet, for example, becomes 'doc': it gets the name 文档素材 and the icon doc.png, and `shown`
  // is false.
  const kind = kinds[fileKind(address)] ?? 'other'
  return {
    name: names[kind],
    icon: `/static/images/dodadevIndex/${kind}.png`,
    shown: kind === 'image' || kind === 'video',
  }
}

/** What a task gives its talents along, by its type. */
export function materialsOf(task: Task, take: TaskFeedback) {
  const isA = (type: number) => is(task.task_type, type)
  const announced = detailsToRead<AnnouncementRequirements>(task.announcement_requires_conrtent)
  const sold = detailsToRead<DistributionRequirements>(task.distribution_platform_content)
  const link = isA(taskTypes.announcement)
    ? announced.product_link
    : isA(taskTypes.distribution)
      ? sold.product_link
      : ''
  // Undefined for other task types, so neither comparison below holds. With 2, `goods` is a
  // string, empty if the announcement names no commodity, whereas undefined means that no goods
  // are asked for.
  const maker = isA(taskTypes.announcement) ? Number(task.do_users_need_to_create) : undefined
  return {
    attachments: isA(taskTypes.promotion)
      ? readFiles(detailsToRead<PromotionRequirements>(task.promotion_requirements_content).attachments).map(
          ({ fileSrc }) => fileSrc,
        )
      : [],
    link,
    combination: maker === 0 ? take.combination_info : null,
    /** The goods that the talent makes a video about. */
    goods: maker === 2 ? (announced.commodity_id ?? '') : undefined,
  }
}
