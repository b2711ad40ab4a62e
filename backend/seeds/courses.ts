/*
 * Fills the `courses` table from one list of lessons and exports the path helpers for covers and
 * videos. The `story` step passes each lesson with its position to `tell`, which fills in the
 * defaults and derives the date from that position. Whether a lesson becomes a video or a text
 * depends only on whether `video` is set.
 */
import { classrooms, type Classroom } from '../../contract/learning/courses'
import { before } from '../core/clock'
import { db } from '../core/database'
import { newId } from '../core/ids'
import { face } from './people'
import { story } from './story'

/**
 * Takes the bare file name, without folder or extension. Covers and the extra pictures of a lesson
 * both go through here.
 */
export const lessonCover = (name: string) => `/files/upFiles/static/images/samples/covers/${name}.png`
/**
 * `tell` passes the cover's name, so a video file has to share its name with the cover: 'camera'
 * stands for both `camera.png` and `camera.mp4`.
 */
export const lessonVideo = (name: string) => `/files/upFiles/static/images/samples/lessons/${name}.mp4`

interface Lesson {
  /**
   * Set where other records need a known id, as a card in the card seed does for 种草视频发布教程. Left
   * out, the lesson gets a new id.
   */
  id?: string
  title: string
  /** Kind of work and level. */
  kind: number
  level: number
  /**
   * Also names the video file when `video` is set, so changing the cover of a video lesson changes
   * the video as well.
   */
  cover: string
  /**
   * Stored as `earlier_likes`.
   */
  likes: number
  /**
   * The name goes to `video_author` and the picture to `avatar`. Left out, the lesson is credited
   * to `school`.
   */
  by?: [name: string, picture: string]
  /**
   * Falls back to classroom 1. The three lessons told by sample people set it to `experienced`.
   */
  room?: Classroom
  /** A video with its description, or else a text. */
  video?: string
  /**
   * HTML, stored as it stands in `article_content`.
   */
  text?: string
  /**
   * Bare names like `cover`; their paths are joined with commas into one column, so a name must
   * not contain a comma.
   */
  pictures?: string[]
  link?: string
}

const school: [string, string] = ['Tarvo学堂', '/static/images/login/logo.png']
const { experienced } = classrooms

/**
 * The order sets the dates, newest first. An entry put in the middle makes all those after it nine
 * days older.
 */
const lessons: Lesson[] = [
  {
    title: '第一次探店该怎么拍',
    kind: 1,
    level: 0,
    cover: 'storefront',
    likes: 268,
    pictures: ['storefront', 'coffee', 'camera'],
    text: `<p>进店先别急着开拍，花三分钟走一圈：光从哪边来，哪张桌子最干净，招牌菜什么时候上桌。</p>
      <h3>四个必拍镜头</h3>
      <ol><li>门头和招牌，让人找得到</li><li>环境全景，从门口向里</li><li>招牌产品特写，离近一点</li><li>自己的第一口反应</li></ol>
      <p>每个镜头稳稳地拍5秒，剪辑时就不会缺素材。</p>`,
  },
  {
    title: '三步写好一篇图文笔记',
    kind: 1,
    level: 0,
    cover: 'palette',
    likes: 193,
    pictures: ['palette'],
    text: '<p><b>先说结论</b>，再讲原因，最后给一个能照着做的方法。标题里放上读者会搜的那个词，正文每段不超过三行。</p>',
    link: 'https://www.example.com/notes',
  },
  {
    title: '用手机拍出干净的画面',
    kind: 1,
    level: 1,
    cover: 'camera',
    likes: 341,
    video: '擦干净镜头、找一扇窗、让背景只剩一种颜色。',
  },
  {
    title: '短片分镜入门',
    kind: 1,
    level: 2,
    cover: 'microphone',
    likes: 87,
    video: '一句话一个镜头，十五秒也能讲完一个故事。',
  },
  {
    title: '到店服务的基本礼仪',
    kind: 2,
    level: 0,
    cover: 'tea',
    likes: 76,
    text: '<p>提前十分钟到店，先和店长打招呼，确认今天的安排。手机调成静音，顾客在场时不谈报酬。</p>',
  },
  {
    title: '直播助播的工作流程',
    kind: 2,
    level: 1,
    cover: 'microphone',
    likes: 152,
    video: '开播前两小时到下播后半小时，助播每一步该做什么。',
  },
  {
    title: '怎样和陌生顾客开口',
    kind: 3,
    level: 0,
    cover: 'coffee',
    likes: 229,
    pictures: ['phone', 'gift'],
    text: '<p>别从产品开始，从对方手里的东西开始：“这个杯子真好看，在哪儿买的？”聊过两句，再说你为什么来。</p>',
  },
  {
    title: '海报排版的五个常见错误',
    kind: 4,
    level: 1,
    cover: 'palette',
    likes: 118,
    pictures: ['palette'],
    text: `<p>字太多、颜色太多、对不齐、没留白、重点不突出。看完下面这段演示，再打开您的上一张海报。</p>
      <video poster="/upFiles/static/images/samples/covers/palette.png"><source src="/upFiles/static/images/samples/lessons/palette.mp4"></video>`,
  },
  {
    id: '1780000000000040001',
    title: '种草视频发布教程',
    kind: 1,
    level: 0,
    cover: 'phone',
    likes: 97,
    pictures: ['phone'],
    text: '<ol><li>在抖音选好视频，写上一句真实感受</li><li>带上工作要求里的话题</li><li>发布后复制链接，回到工作里提交</li></ol>',
  },
  {
    id: '1987076502525411330',
    title: '怎样获取企业微信名片码',
    kind: 5,
    level: 0,
    cover: 'phone',
    likes: 64,
    pictures: ['phone'],
    text: '<ol><li>打开企业微信，点左上角的头像</li><li>选择“我的名片”，再点“二维码”</li><li>保存图片，回到这里上传</li></ol>',
  },
  {
    id: '1987076502525411331',
    title: '怎样邀请用户，免费开通权益',
    kind: 5,
    level: 0,
    cover: 'gift',
    likes: 58,
    pictures: ['gift'],
    text: `<ol><li>点“前往邀请”，用和本账号相同的手机号登录Tarvo小程序</li><li>把邀请卡片转发给朋友</li>
      <li>朋友注册后，回到开通页面看进度，人数满了就能免费开通</li></ol>`,
  },
  {
    id: '1987076502525411332',
    title: '怎样让订单收益翻10倍',
    kind: 5,
    level: 0,
    cover: 'tea',
    likes: 83,
    pictures: ['tea'],
    text: `<p>客户成为您的企业微信好友后，他这一周期的订单收益会变成原来的10倍。</p>
      <ol><li>在订单里点“去添加”，打开客户的资料</li><li>加客户为企业微信好友</li><li>1日至15日付款的订单，最晚15日成为好友；16日起付款的，最晚当月最后一天，过后不能再翻倍</li></ol>`,
  },
  {
    id: '1987076502525411333',
    title: '每月指标怎样完成',
    kind: 5,
    level: 0,
    cover: 'coffee',
    likes: 71,
    pictures: ['coffee'],
    text: `<p>指标按自然月计算，每完成一位客户就加一次，月底清零重新开始。</p>
      <ol><li>先加客户为企业微信好友，再引导客户看完个人隐私象限，完成创始人信息和企业价值的有奖问答</li><li>客户每完成一步，进度会自动更新</li><li>点指标后面的按钮，可以直接去完成</li></ol>`,
  },
  {
    title: '我的第一单，从被拒三次开始',
    kind: 3,
    level: 0,
    cover: 'gift',
    likes: 412,
    by: ['苏晴', face('suqing')],
    room: experienced,
    video: '被拒绝不可怕，可怕的是不知道为什么。三次拒绝教会我的三句话。',
  },
  {
    title: '一个月拍30条视频，我是这样安排的',
    kind: 1,
    level: 1,
    cover: 'camera',
    likes: 305,
    by: ['林晓', face('linxiao')],
    room: experienced,
    text: '<p>周一写脚本，周二周三集中拍，周四剪辑，周五发布和复盘。把相同场景的镜头放在一起拍，能省下一半时间。</p>',
  },
  {
    title: '老客户为什么愿意再来',
    kind: 3,
    level: 2,
    cover: 'coffee',
    likes: 187,
    by: ['马远航', face('mayuanhang')],
    room: experienced,
    video: '记住他上次说的一件小事，比任何优惠都管用。',
  },
]

/** The first one is the latest. */
function tell({ id = newId(), kind, level, cover, likes, by = school, room = 1, video, ...more }: Lesson, at: number) {
  // These defaults give the row an empty text instead of undefined when a lesson leaves a field
  // out.
  const { title, text = '', pictures = [], link = '' } = more
  // Lessons lie nine days apart, starting 3 days ago: the second is 12 days old and the sixteenth
  // 138. The description in `video` goes to `msg` and also switches the video path on, so an empty
  // description would leave the lesson without a video.
  db.insert('courses', {
    id,
    create_time: before(`${3 + at * 9}d`),
    title,
    course_stage_value: kind,
    course_level: level,
    classroom_types: room,
    picture: lessonCover(cover),
    avatar: by[1],
    video_author: by[0],
    earlier_likes: likes,
    link,
    article_content: text,
    graphic_images: pictures.map(lessonCover).join(),
    msg: video ?? '',
    video_url: video ? lessonVideo(cover) : '',
  })
}

// `forEach` supplies the index that `tell` takes as `at`.
story(() => lessons.forEach(tell))
