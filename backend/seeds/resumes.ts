import { type ResumeContent, type SkillLabel } from '../../contract/tasks/resumes'
import { before } from '../core/clock'
import { addLabel, addResume } from '../records/tasks/resumes'
import { face, people } from './people'
import { happened } from './story'

type Told = Omit<ResumeContent, 'personalSkillsList' | 'resumeEducationInformationList'> & {
  skills: string[]
  school: [school: string, degree: string, from: number, to: number]
  selected_by_default?: number
}

const { talent, partner } = people

const dayOf = (years: number) => Number(before('0d').slice(0, 4)) - years

const resumes: [userId: string, Told][] = [
  [
    talent.id,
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
      school: ['郑州轻工业大学', '本科及以上', dayOf(9), dayOf(5)],
      selected_by_default: 1,
    },
  ],
  [
    talent.id,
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
      school: ['郑州轻工业大学', '本科及以上', dayOf(9), dayOf(5)],
    },
  ],
  [
    partner.id,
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
]

happened('180d', () => {
  const labels = new Map<string, SkillLabel>()
  for (const [userId, { skills, school: [school, educational_background, enrollment_time, graduation_time], ...resume }] of resumes) {
    const chosen = skills.map((label_name) => {
      const key = `${userId} ${label_name}`
      labels.set(key, labels.get(key) ?? { id: addLabel(userId, label_name), label_name })
      return labels.get(key)!
    })
    const education = { school, educational_background, enrollment_time, graduation_time }
    addResume(userId, { ...resume, personalSkillsList: chosen, resumeEducationInformationList: [education] })
  }
})
