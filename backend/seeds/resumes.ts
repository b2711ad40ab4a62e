/*
 * Gives the sample people their resumes, dated 180 days back. The list holds a short form of each
 * one, with skills as plain names and the school as a tuple. The loop at the end finds the owner
 * by phone, turns the skill names into labels with ids, builds the education entry and hands the
 * whole to addResume. The people must exist by then, since a phone without a user stops the loop.
 */
import { type ResumeContent, type SkillLabel } from '../../contract/tasks/resumes'
import { before } from '../core/clock'
import { userByPhone } from '../records/people/users'
import { addLabel, addResume } from '../records/tasks/resumes'
import { neighbours } from './home'
import { face, people } from './people'
import { happened } from './story'

/**
 * The two lists that addResume expects are replaced by forms that are easier to write, and the
 * loop below builds them again. A field added here that isn't taken out there would travel on to
 * addResume with the rest.
 */
type Told = Omit<ResumeContent, 'personalSkillsList' | 'resumeEducationInformationList'> & {
  skills: string[]
  school: [school: string, degree: string, from: number, to: number]
  selected_by_default?: number
}

const { talent, partner } = people

/**
 * Gives a year, not a day: the first four characters of the present time, less the years. In 2030
 * dayOf(9) is 2021 and dayOf(5) is 2025, so the schooling keeps its length and its distance from
 * today.
 */
const dayOf = (years: number) => Number(before('0d').slice(0, 4)) - years

/**
 * The talent has two entries, and only the first carries selected_by_default, so each person ends
 * up with one default resume. The years are worked out when the module loads, not inside happened,
 * and so count from the present and not from 180 days ago.
 */
const resumes: [phone: string, Told][] = [
  [
    talent.phone,
    {
      resume_name: '短视频/拍摄简历',
      classification: '1',
      avatar: face('linxiao'),
      nickname: '林晓',
      gender: 1,
      start_time: '09:00',
      end_time: '21:00',
      advantages: '两年探店拍摄经验，自带微单和补光灯，脚本、拍摄、剪辑一个人完成，当天出片。',
      personal_works:
        '<p><b>代表作品</b></p><ul><li>社区咖啡馆探店，单条播放12万</li><li>手作市集图文合集，收藏3400</li></ul><p>擅长生活化的镜头，不摆拍。</p>',
      skills: ['视频剪辑', '探店拍摄', '文案'],
      school: ['郑州轻工业大学', '本科', dayOf(9), dayOf(5)],
      selected_by_default: 1,
    },
  ],
  [
    talent.phone,
    {
      resume_name: '图文/笔记简历',
      classification: '2',
      avatar: face('linxiao'),
      nickname: '林晓',
      gender: 1,
      start_time: '19:00',
      end_time: '23:00',
      advantages: '笔记平均阅读8000+，熟悉家居和数码类选题。',
      personal_works: '',
      skills: ['文案'],
      school: ['郑州轻工业大学', '本科', dayOf(9), dayOf(5)],
    },
  ],
  [
    partner.phone,
    {
      resume_name: '直播/助播简历',
      classification: '3',
      avatar: face('chenyifan'),
      nickname: '一帆',
      gender: 0,
      start_time: '14:00',
      end_time: '22:00',
      advantages: '做过一年社群运营，表达清楚，能临场救场。',
      personal_works: '<p>主持过6场社区团购直播，单场最高成交320单。</p>',
      skills: ['直播', '社群运营'],
      school: ['河南财经政法大学', '大专及以上', dayOf(12), dayOf(9)],
      selected_by_default: 1,
    },
  ],
  [
    neighbours.suqing,
    {
      resume_name: '探店/体验简历',
      classification: '6',
      avatar: face('suqing'),
      nickname: '苏苏',
      gender: 1,
      start_time: '10:00',
      end_time: '20:00',
      advantages: '本地生活博主，三年探店经验，粉丝1.8万。',
      personal_works: '<p>擅长下午茶和小馆子，照片都是自然光。</p>',
      skills: ['探店', '摄影'],
      school: ['河南大学', '本科', dayOf(14), dayOf(10)],
      selected_by_default: 1,
    },
  ],
  [
    neighbours.mayuanhang,
    {
      resume_name: '短视频/拍摄简历',
      classification: '1',
      avatar: face('mayuanhang'),
      nickname: '远航',
      gender: 0,
      start_time: '08:00',
      end_time: '18:00',
      advantages: '有无人机和稳定器，可以当天剪好。',
      personal_works: '',
      skills: ['航拍', '剪辑'],
      school: ['郑州大学', '本科', dayOf(11), dayOf(7)],
      selected_by_default: 1,
    },
  ],
  [
    neighbours.hejing,
    {
      resume_name: '图文/笔记简历',
      classification: '2',
      avatar: face('hejing'),
      nickname: '静静',
      gender: 1,
      start_time: '19:00',
      end_time: '22:00',
      advantages: '下班后有两三个小时，写东西认真，不拖稿。',
      personal_works: '',
      skills: ['文案'],
      school: ['河南工业大学', '大专及以上', dayOf(8), dayOf(5)],
      selected_by_default: 1,
    },
  ],
]

happened('180d', () => {
  // Labels already made, kept across all resumes so that a person's second resume can use those of
  // the first.
  const labels = new Map<string, SkillLabel>()
  for (const [
    phone,
    {
      skills,
      school: [school, educational_background, enrollment_time, graduation_time],
      ...resume
    },
  ] of resumes) {
    const { id: userId } = userByPhone(phone)!
    const chosen = skills.map((label_name) => {
      // The user's id is part of the key because labels belong to a person: two people with the
      // same skill get a label each. The talent names 文案 in both resumes, and the second time the
      // stored label is found and addLabel isn't called again.
      const key = `${userId} ${label_name}`
      labels.set(key, labels.get(key) ?? { id: addLabel(userId, label_name), label_name })
      return labels.get(key)!
    })
    // The tuple from the list gets the field names of the contract here. Each person has one
    // school, so the list passed on holds a single entry.
    const education = { school, educational_background, enrollment_time, graduation_time }
    addResume(userId, { ...resume, personalSkillsList: chosen, resumeEducationInformationList: [education] })
  }
})
