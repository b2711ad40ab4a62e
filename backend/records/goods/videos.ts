/*
 * Lets a talent put ready clips of goods together into a video for work they have taken, with a
 * text and, if they like, music. The goods endpoints show which clips there are, and another one
 * offers a text. Making the video has two stages: `merge` checks the choice and produces the file,
 * then the handler records it for the take and counts the attempt. Files are named by their
 * contents, so takes with the same choice share one, while the row in promotion_videos belongs to
 * a single take.
 */
import { copyFileSync, existsSync, mkdirSync, renameSync, rmSync } from 'node:fs'
import { dirname } from 'node:path'
import {
  clipFields,
  clipLimits as limits,
  subtitlesOf,
  type DistributionGoods,
  type DistributionGoodsInfo,
} from '../../../contract/goods/videos'
import { isIn } from '../../../contract/states'
import { atWork } from '../../../contract/tasks/takes'
import { beside } from '../../core/beside'
import type { Caller } from '../../core/caller'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { containing, needed, page, text, whole } from '../../core/read'
import { schema } from '../../core/schema'
import { hashOf } from '../../core/secrets'
import { placeOf } from '../files/fileHost'
import { coverOf, storedAt } from '../files/files'
import { table } from '../forms/tables'
import { soldGoods } from '../partners/commissions'
import { findTake, taken, type Take } from '../tasks/takes'
import { taskById } from '../tasks/tasks'

/** Videos that talents have made of the ready clips of goods, and the music for them. */
schema('promotionVideos', [
  `CREATE TABLE goods_clips (
    spec_id TEXT PRIMARY KEY,
    product_close_up TEXT NOT NULL, product_ingredients TEXT NOT NULL, product_selling_points TEXT NOT NULL, product_usage_scenarios TEXT NOT NULL, brand_introduction TEXT NOT NULL,
    video_synthesis_copywriting TEXT NOT NULL
  ) STRICT;
  CREATE TABLE tracks (
    id TEXT PRIMARY KEY,
    audio_name TEXT NOT NULL,
    audio_address TEXT NOT NULL UNIQUE
  ) STRICT;
  CREATE TABLE promotion_videos (
    take_id TEXT PRIMARY KEY REFERENCES takes (id) ON DELETE CASCADE,
    composite_video TEXT NOT NULL,
    copywriting TEXT NOT NULL,
    video_generate_count INTEGER NOT NULL
  ) STRICT, WITHOUT ROWID`,
  // Music is laid under a video as it is, and no phone plays a video with such a sound.
  `UPDATE tracks SET audio_address = replace(audio_address, '.wav', '.m4a')
   WHERE audio_address LIKE '/files/upFiles/static/images/samples/music/%'`,
])

table('YPSCGL', { table: 'tracks', columns: ['audio_name', 'audio_address'], owner: () => ({}), open: true })

interface Video {
  composite_video: string
  copywriting: string
  video_generate_count: number
}

/**
 * A take without a video yet reads as one with empty fields and a count of 0, so the limit on
 * merges can be checked without a special case.
 */
export const videoOf = (takeId: string): Video =>
  db.one<Video>(
    'SELECT composite_video, copywriting, video_generate_count FROM promotion_videos WHERE take_id = ?',
    takeId,
  ) ?? {
    composite_video: '',
    copywriting: '',
    video_generate_count: 0,
  }

endpoint('GET /wxdistribution/distributionGoodsList', { for: 'user' }, (caller, sent) => {
  // The first tab shows what the partners' module lists for this caller; any other searches all
  // goods of the shop by name.
  if (whole(sent.page_tab) === 1) return soldGoods(caller, sent)
  return page<DistributionGoods>(
    sent,
    "SELECT spec_id AS id, goods_name FROM shop_goods WHERE goods_name LIKE ? ESCAPE '\\' ORDER BY spec_id",
    containing(sent.search),
  )
})

/**
 * The left join keeps goods that have no clips: their fields come back empty, and nothing is
 * returned just for an unknown id.
 */
const goodsInfo = (id: string) =>
  db.one<DistributionGoodsInfo>(
    `SELECT shop_goods.spec_id AS id, goods_name, ${clipFields.map((field) => `coalesce(${field}, '') AS ${field}`).join(', ')},
       coalesce(video_synthesis_copywriting, '') AS video_synthesis_copywriting
     FROM shop_goods LEFT JOIN goods_clips ON goods_clips.spec_id = shop_goods.spec_id WHERE shop_goods.spec_id = ?`,
    id,
  )

endpoint(
  'GET /wxdistribution/distributionGoodsInfo',
  { for: 'user' },
  (_caller, sent) => goodsInfo(text(sent.id)) ?? refuse('没有找到该商品。'),
)

/** The service that writes texts is played, by a few patterns in turn. */
const patterns = [
  (name: string) => `最近一直在用${name}，品质稳定，细节也用心，推荐给正在挑选的你。`,
  (name: string) => `${name}到底好在哪？看完这段视频，你会有自己的答案。`,
  (name: string) => `把生活过得讲究一点，从${name}开始。点开看看，喜欢就带走。`,
  (name: string) => `朋友来家里都会问一句：这个${name}是在哪里买的？`,
]
/**
 * Counts in memory for all callers together, so the turn starts again with the first pattern when
 * the process does.
 */
let written = 0

endpoint('POST /wxdistribution/again/copy', { for: 'user', most: 20 }, (_caller, sent) => {
  const goods = goodsInfo(text(sent.product_id)) ?? refuse('没有找到该商品。', 400)
  // The count is used before it is raised: at 5 the second pattern is taken, as 5 % 4 is 1. Of the
  // goods' name the part before the first space goes into the text.
  return patterns[written++ % patterns.length]!(goods.goods_name.split(' ')[0]!)
})

/** The editor names the task; the take's own id is understood as well. */
function workOf(caller: Caller, id: string): Take {
  // A take of somebody else is not refused here but passed over, and the id is then tried as a
  // task's among the caller's own takes. If there are several for that task, the one with the
  // highest id counts.
  const work = findTake(id)
  if (work && taken.isOf(work, caller)) return work
  const [take] = taken.of(caller).all('SELECT * FROM mine WHERE task_id = ? ORDER BY id DESC LIMIT 1', id)
  return take ?? refuse('您还没有领取该工作。')
}

function goodsFor(take: Take) {
  const { do_users_need_to_create, material_library_id } = taskById(take.task_id)
  // For such a task material_library_id holds the spec_id of the goods. A task of another sort and
  // goods that are gone end in the same refusal.
  return (do_users_need_to_create === 2 && goodsInfo(material_library_id)) || refuse('该工作不需要制作视频。')
}

interface Sent {
  video?: unknown
  bgMusic?: unknown
  text?: unknown
  work_id?: unknown
}

function checkParts(take: Take, sent: Sent) {
  const own = goodsFor(take)
  // Each field holds addresses joined by commas. Splitting an empty text gives one empty entry,
  // which has to be filtered out here and below, or it would count as a clip.
  const known = new Set(clipFields.flatMap((field) => own[field].split(',')).filter(Boolean))
  const clips = text(sent.video).split(',').filter(Boolean)
  // A clip chosen twice counts twice, and the order of the choice is kept for the video.
  if (clips.length < limits.least) refuse(`最少选择${limits.least}个视频进行拼接!`)
  if (clips.length > limits.most) refuse(`最多只能选择${limits.most}段视频!`)
  if (!clips.every((clip) => known.has(clip))) refuse('所选视频不属于该商品，请重新选择。')
  const music = text(sent.bgMusic)
  if (music && !db.one('SELECT 1 FROM tracks WHERE audio_address = ?', music)) refuse('该背景音乐已下架，请重新选择。')
  return clips
}

const longVideo = { video: 5000, text: 1000 }

/**
 * Gives the count along with the take, so that the caller can store the next one. It is asked
 * before the merge, to spare the work, and again before the result is recorded.
 */
function needMergeLeft(caller: Caller, id: string) {
  const take = workOf(caller, id)
  if (!isIn(atWork, take.status)) refuse('该工作已提交反馈，不能再制作视频。')
  const { video_generate_count: used } = videoOf(take.id)
  if (used >= limits.merges) refuse('您本次任务素材合并次数已用完')
  return { take, used }
}

/**
 * An address may still be listed when its file is gone, so the disk is asked before the merge
 * starts.
 */
function fileAt(address: string) {
  const file = placeOf(address.replace('/files/', ''))
  return existsSync(file) ? file : refuse('所选视频或音乐已下架，请重新选择。')
}

/** The same choice always lies in one place, so that trying again leaves no further file. */
async function merge(caller: Caller, sent: Sent) {
  const { take } = needMergeLeft(caller, text(sent.work_id))
  const clips = checkParts(take, sent)
  const words = needed(sent.text, '请先生成文案。')
  // At least one character must be neither punctuation nor space: "！！。" is refused, "好！" passes.
  if (!/[^\p{P}\s]/u.test(words)) refuse('文案里只有标点，请写上文字后再试。')
  const music = text(sent.bgMusic)
  // The hash covers the clips in their order, the music and the words, so the same clips in
  // another order make another video.
  const video = `upFiles/upload/merged/${hashOf(JSON.stringify([clips, music, words]))}.mp4`
  const file = storedAt(video)
  if (!existsSync(file)) {
    // The video is written under a name of its own, so that two requests for the same choice do
    // not write into one file, and a file under the final name is a finished one. A failed merge
    // takes its remains away and passes the problem on.
    const unfinished = `${file}.${newId()}`
    mkdirSync(dirname(file), { recursive: true })
    await beside(caller.id, 'mergeClips', clips.map(fileAt), music && fileAt(music), words, {
      video: unfinished,
      words: subtitlesOf(file),
    }).catch((problem: unknown) => {
      rmSync(unfinished, { force: true })
      throw problem
    })
    // The video borrows the cover of its first clip, if that has one. This is done before the
    // renaming, because a later request that finds the video skips this whole block.
    const cover = coverOf(fileAt(clips[0]!))
    if (existsSync(cover)) copyFileSync(cover, coverOf(file))
    renameSync(unfinished, file)
  }
  return `/files/${video}`
}

endpoint(
  'GET /materialModule/materialsAlignment',
  { for: 'user', long: longVideo, most: 10, prepare: merge },
  (caller, sent, _phone, video) => {
    // Asked again because other requests of the same talent may have used up the merges, or the
    // work may have been handed in, while the video was being made.
    const { take, used } = needMergeLeft(caller, text(sent.work_id))
    // The new video takes the place of the take's former one. The values follow the order of the
    // table's columns. The count rises even if the file was already there: after 2 merges,
    // repeating the same choice makes it 3.
    db.run(
      'INSERT OR REPLACE INTO promotion_videos VALUES (?, ?, ?, ?)',
      take.id,
      video,
      text(sent.text).trim(),
      used + 1,
    )
    return video
  },
)
